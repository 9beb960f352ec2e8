/*
 * Connects the form library's widgets to the controls of this interface. Each widget translates
 * the form's value into what its control shows, and the control's answer back into the value's own
 * type, with `undefined` for a field left empty. `BaseInput` serves several widget names and picks
 * a number or a text control by the schema's type.
 */
import type { EnumOptionsType, RegistryWidgetsType, WidgetProps } from '@rjsf/utils';
import { Checkbox } from '../choices/Checkbox';
import { Input, type InputProps } from '../fields/Input';
import { NativeSelect } from '../fields/NativeSelect';
import { NumberInput } from '../fields/NumberInput';
import { TextArea } from '../fields/TextArea';
import { isBlank } from './isBlank';

/** What all widgets of a schema form hand to their control. */
function controlProps({ id, name, label, disabled = false, readonly = false, placeholder }: WidgetProps) {
  // Read-only fields are shown as disabled. A blank title falls back to the id, such as
  // `root_keyword`, so that the control still has a name for screen readers.
  return { id, name, 'aria-label': isBlank(label) ? id : label, isDisabled: disabled || readonly, placeholder };
}

function isInvalid({ rawErrors = [] }: WidgetProps): boolean {
  return rawErrors.length > 0;
}

/** An absent value takes the property out of the form's data. */
function textProps({ value, onChange }: WidgetProps) {
  // Both null and undefined show as empty text.
  return { value: String(value ?? ''), onChange: (text: string) => onChange(text === '' ? undefined : text) };
}

function BaseInput(props: WidgetProps) {
  const { value, onChange, schema } = props;
  if (schema.type !== 'number' && schema.type !== 'integer') return <TextInput {...props} />;
  // The empty text is caught first because `Number('')` is 0. An emptied number comes back as NaN,
  // which must not get into the data.
  return (
    <NumberInput
      {...controlProps(props)}
      isInvalid={isInvalid(props)}
      value={value === undefined || value === '' ? undefined : Number(value)}
      onChange={number => onChange(Number.isNaN(number) ? undefined : number)}
    />
  );
}

/**
 * `inputType` is an addition of this file; left out, the input keeps its default type.
 */
function TextInput({ inputType, ...props }: WidgetProps & { inputType?: InputProps['type'] }) {
  return <Input {...controlProps(props)} {...textProps(props)} type={inputType} isInvalid={isInvalid(props)} />;
}

function PasswordWidget(props: WidgetProps) {
  return <TextInput {...props} inputType="password" />;
}

function TextareaWidget(props: WidgetProps) {
  return <TextArea {...controlProps(props)} {...textProps(props)} isInvalid={isInvalid(props)} />;
}

function SelectWidget(props: WidgetProps) {
  const { value, onChange, options, placeholder = '' } = props;
  const choices: EnumOptionsType[] = options.enumOptions ?? [];
  // A value that isn't among the choices counts as not chosen, just like an absent one.
  const chosen = choices.find(choice => choice.value === value);
  // Options of a select hold text, so the original value is looked up again on change: the entry
  // "2" gives back the number 2.
  const listed = choices.map(choice => ({ value: String(choice.value), label: choice.label }));
  // The blank entry is there only until something is chosen.
  return (
    <NativeSelect
      {...controlProps(props)}
      // The system's list would show its first choice as if it were chosen.
      options={chosen ? listed : [{ value: '', label: placeholder }, ...listed]}
      value={chosen ? String(chosen.value) : ''}
      onChange={text => onChange(choices.find(choice => String(choice.value) === text)?.value)}
    />
  );
}

function CheckboxWidget(props: WidgetProps) {
  // The placeholder is taken out so that it isn't handed to the check box, and the name is kept
  // aside for the case below.
  const { placeholder: _placeholder, 'aria-label': name, ...control } = controlProps(props);
  // A visible label already names the box; the id steps in only where the title is blank.
  const label = isBlank(props.label) ? { 'aria-label': name } : { label: props.label };
  return <Checkbox {...control} {...label} isSelected={Boolean(props.value)} onChange={props.onChange} />;
}

/** The controls of a form that is drawn from a JSON schema. */
export const formWidgets = {
  BaseInput,
  TextWidget: BaseInput,
  UpDownWidget: BaseInput,
  PasswordWidget,
  TextareaWidget,
  SelectWidget,
  CheckboxWidget,
} satisfies RegistryWidgetsType;
