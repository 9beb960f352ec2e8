import type { ReactNode } from 'react';
import { Tabs as AriaTabs, Tab, TabList } from 'react-aria-components/Tabs';
import { classNames } from '../classNames';
import { type PassedAttributes, present, renderTitled } from '../passedAttributes';

export interface TabItem {
  id: string;
  label: ReactNode;
  testId?: string | undefined;
  /** These name the tab when its label also holds a button, whose name would be read out with it. */
  'aria-label'?: string | undefined;
  'aria-labelledby'?: string | undefined;
}

export interface TabsProps extends PassedAttributes {
  items: readonly TabItem[];
  value: string;
  onChange?: ((id: string) => void) | undefined;
  type?: 'underline' | 'button-border' | undefined;
  listClassName?: string | undefined;
  className?: string | undefined;
}

const listLook = {
  underline: 'gap-3 border-b border-line',
  'button-border': 'self-start gap-1 rounded-field bg-sunken p-1 ring-1 ring-line ring-inset',
};

const tabLook = {
  underline:
    '-mb-px h-8 rounded-t-[4px] border-transparent border-b-2 data-hovered:border-line-control data-selected:border-accent data-selected:text-accent-soft',
  'button-border':
    'h-7 rounded-control px-3 data-hovered:bg-raised data-selected:bg-raised data-selected:text-normal data-selected:shadow-control dark:data-hovered:bg-hover dark:data-selected:bg-hover',
};

/** A list of tabs. The caller shows the chosen tab's content after it, in a region with the role tabpanel. */
export function Tabs({
  items,
  value,
  onChange,
  type = 'underline',
  'aria-label': label,
  listClassName,
  className,
  ...rest
}: TabsProps) {
  return (
    <AriaTabs
      {...present(rest)}
      selectedKey={value}
      onSelectionChange={key => key !== value && onChange?.(String(key))}
      keyboardActivation="manual"
      render={renderTitled(rest.title)}
      className={classNames('flex w-full flex-col', className)}
    >
      <TabList {...present({ 'aria-label': label })} className={classNames('flex', listLook[type], listClassName)}>
        {items.map(({ id, label, testId, ...names }) => (
          <Tab
            key={id}
            id={id}
            {...present({ 'data-testid': testId })}
            className={classNames(
              'flex cursor-default select-none items-center gap-1.5 whitespace-nowrap font-semibold text-soft data-hovered:text-normal',
              tabLook[type],
            )}
            // The panel is the caller's, so the element that the library would point at does not exist.
            render={({ 'aria-controls': _panel, ...domProps }) => <div {...(domProps as object)} {...present(names)} />}
          >
            {label}
          </Tab>
        ))}
      </TabList>
    </AriaTabs>
  );
}
