import type { AriaAttributes, HTMLAttributes } from 'react';

/** What every control hands on to its element besides its own properties. */
export type PassedAttributes = AriaAttributes & {
  id?: string | undefined;
  title?: string | undefined;
  [data: `data-${string}`]: string | number | boolean | undefined;
};

/** Leaves the absent properties out: the control primitives tell "not given" from "undefined". */
export function present<T extends object>(props: T) {
  const given: Partial<T> = {};
  for (const name in props) if (props[name] !== undefined) given[name] = props[name];
  return given as { [K in keyof T]: Exclude<T[K], undefined> };
}

/** The attributes that the control primitives would drop; their `render` function puts them on the element. */
export function droppedAttributes(props: PassedAttributes): PassedAttributes {
  return Object.fromEntries(Object.entries(props).filter(([name]) => name === 'title' || name.startsWith('aria-')));
}

/** The `render` function of a control that is a `div` outside: adds the `title`, which is dropped otherwise. */
export function renderTitled(title: string | undefined) {
  return (domProps: HTMLAttributes<HTMLDivElement>) => <div title={title} {...domProps} />;
}
