export { Button, type ButtonProps } from './actions/Button';
export type { ButtonSize, ButtonVariant } from './actions/buttonLook';
export { firstClick } from './actions/firstClick';
export { IconButton, type IconButtonProps } from './actions/IconButton';
export { isJustNow, useHasJustChanged } from './actions/reactionTime';
export { UtilityButton, type UtilityButtonProps } from './actions/UtilityButton';
export { Checkbox, CheckboxBase } from './choices/Checkbox';
export type { ChoiceProps } from './choices/choiceParts';
export { RadioButtonBase, RadioGroup, type RadioGroupProps, type RadioOption } from './choices/RadioGroup';
export { type Segment, SegmentedControl, type SegmentedControlProps } from './choices/SegmentedControl';
export { type TabItem, Tabs, type TabsProps } from './choices/Tabs';
export { Toggle, ToggleBase } from './choices/Toggle';
export { classNames } from './classNames';
export { CodeEditor, type CodeEditorProps } from './editor/CodeEditor';
export { installEditorClipboardPaste, pasteIntoFocusedEditor } from './editor/editorPaste';
export { type EditorLibrary, loadEditorLibrary } from './editor/loadEditorLibrary';
export { ComboBox, type ComboBoxProps } from './fields/ComboBox';
export { pasteInstead, rememberCopied } from './fields/copiedText';
export { FormField, type FormFieldProps, InputGroup } from './fields/FormField';
export { type AttachPosition, attachClassName } from './fields/fieldFrame';
export { HintText, Label } from './fields/fieldTexts';
export { GrowingTextArea } from './fields/GrowingTextArea';
export { Input, type InputProps } from './fields/Input';
export { InputBase } from './fields/InputBase';
export { MultiSelectChips, type MultiSelectChipsProps } from './fields/MultiSelectChips';
export { type NativeOption, NativeSelect, type NativeSelectProps } from './fields/NativeSelect';
export { NumberInput, type NumberInputProps } from './fields/NumberInput';
export type { ChoiceOption } from './fields/OptionList';
export { Select, type SelectProps } from './fields/Select';
export { TextArea, TextAreaBase, type TextAreaProps } from './fields/TextArea';
export { TextField } from './fields/TextField';
export { goOnToField, keepChoice, openTypes, typeOn } from './fields/typeOn';
export { formTemplates } from './forms/formTemplates';
export { formWidgets } from './forms/formWidgets';
export type { GridPopup } from './grid/CellPopup';
export { DataGrid, type DataGridProps, type GridHandle } from './grid/DataGrid';
export type { CellPosition, GridColumn, GridHit, GridRows, GridSort } from './grid/types';
export { findRow, followRow, isTwin } from './grid/useActiveCell';
export { type Icon, renderIcon } from './icons';
export { ButtonRow, PanelFrame, SectionCard, type SectionCardProps } from './layout/frames';
export { ModalBody, ModalFooter, type ModalFooterProps } from './layout/modalParts';
export { CloseButton, type CloseButtonProps } from './modal/CloseButton';
export { DiscardQuestion } from './modal/DiscardQuestion';
export { focusFirst } from './modal/focusableElements';
export { keepFocus } from './modal/keepFocus';
export { ModalBase, type ModalBaseProps } from './modal/ModalBase';
export { Dialog, Modal, ModalOverlay, type ModalOverlayProps } from './modal/modalFrame';
export { type ModalFocus, type ModalFocusOptions, useModalFocus } from './modal/useModalFocus';
export { ContextMenu, type ContextMenuProps } from './overlays/ContextMenu';
export { DropdownMenu, type DropdownMenuProps } from './overlays/DropdownMenu';
export { HintPopover } from './overlays/HintPopover';
export { HoverCard, type HoverCardProps } from './overlays/HoverCard';
export type { MenuEntry } from './overlays/menuEntries';
export { Popover, type PopoverProps } from './overlays/Popover';
export { Tooltip, type TooltipProps } from './overlays/Tooltip';
export { TooltipTrigger, type TooltipTriggerProps } from './overlays/TooltipTrigger';
export { GuidedTour, type GuidedTourProps } from './overlays/tour/GuidedTour';
export { Badge, type BadgeProps, type PaletteColor } from './status/Badge';
export { Callout, type CalloutProps } from './status/Callout';
export { EmptyState, type EmptyStateProps } from './status/EmptyState';
export { PanelBoundary } from './status/PanelBoundary';
export { ProgressBar, type ProgressBarProps } from './status/ProgressBar';
export { Spinner, type SpinnerProps } from './status/Spinner';
export {
  checkToasts,
  dismissToast,
  dismissToastWhen,
  showToast,
  type ToastKind,
  type ToastOptions,
} from './status/toastStore';
export { ToastContainer } from './status/toasts';
export type { Tone } from './status/tones';
export { CodeBlock } from './text/CodeBlock';
export { ShortenedName, type ShortenedNameProps } from './text/ShortenedName';
export { Heading, HelperText, Kbd, SectionLabel } from './text/textPieces';
