/** Makes a drop-down list of the kit as high as the buttons of a bar. */
export const barSelectLook =
  '[&>span]:h-7 [&_select]:field-sizing-content [&_select]:pr-6 [&_select]:pl-2 [&_select]:text-bar';

/** The same for the frame of a text field. */
export const barInputLook = 'h-7 text-bar';

/** Options that are called what they are. */
export function optionsOf<const Value extends string>(values: readonly Value[]): { value: Value; label: Value }[] {
  return values.map(value => ({ value, label: value }));
}
