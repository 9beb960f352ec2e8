import type { ReactNode } from 'react';
import { ToggleButton } from 'react-aria-components/ToggleButton';
import { ToggleButtonGroup } from 'react-aria-components/ToggleButtonGroup';
import { classNames } from '../classNames';
import { type Icon, renderIcon } from '../icons';
import { type PassedAttributes, present, renderTitled } from '../passedAttributes';

export interface Segment<Value extends string> {
  value: Value;
  /** May be left out beside an icon; `aria-label` then names the segment. */
  label?: ReactNode;
  icon?: Icon | undefined;
  isDisabled?: boolean | undefined;
  /** The id of the segment's element. */
  id?: string | undefined;
  testId?: string | undefined;
  'aria-label'?: string | undefined;
}

export interface SegmentedControlProps<Value extends string> extends PassedAttributes {
  options: readonly Segment<Value>[];
  value: Value | undefined;
  onChange?: ((value: Value) => void) | undefined;
  /** 28 or 32 px (the default) high. */
  size?: 'xs' | 'sm' | undefined;
  itemClassName?: string | undefined;
  className?: string | undefined;
}

/** Joined buttons, of which exactly one is chosen. The arrow keys move between them, Space or Enter chooses. */
export function SegmentedControl<Value extends string>({
  options,
  value,
  onChange,
  size = 'sm',
  itemClassName,
  className,
  ...rest
}: SegmentedControlProps<Value>) {
  function choose(keys: Set<unknown>) {
    const option = options.find(option => keys.has(option.value));
    if (option && option.value !== value) onChange?.(option.value);
  }
  return (
    <ToggleButtonGroup
      {...present(rest)}
      selectionMode="single"
      disallowEmptySelection
      selectedKeys={value === undefined ? [] : [value]}
      onSelectionChange={choose}
      render={renderTitled(rest.title)}
      className={classNames(
        'inline-flex rounded-[7px] bg-sunken p-0.5 dark:inset-ring dark:inset-ring-line',
        className,
      )}
    >
      {options.map(({ value, label, icon, isDisabled = false, id, testId, 'aria-label': name }) => (
        <ToggleButton
          key={value}
          id={value}
          isDisabled={isDisabled}
          {...present({ 'aria-label': name, 'data-testid': testId })}
          data-value={value}
          className={classNames(
            'inline-flex select-none items-center justify-center gap-1.5 whitespace-nowrap rounded-[5px] font-medium text-soft',
            'data-hovered:text-normal data-disabled:cursor-not-allowed data-disabled:opacity-50',
            'data-selected:bg-raised data-selected:text-normal data-selected:shadow-control dark:data-selected:bg-hover',
            size === 'xs' ? 'h-6 px-2.5 text-bar' : 'h-7 px-3',
            !label && 'px-2',
            itemClassName,
          )}
          // The library's id is the segment's key, which several controls on one page may share.
          render={domProps => <button {...domProps} id={id} />}
        >
          {renderIcon(icon, 'size-3.5')}
          {label}
        </ToggleButton>
      ))}
    </ToggleButtonGroup>
  );
}
