/** Whether a click or a key press asks for a new tab: with the Command key on Apple's systems, with Control elsewhere. */
export function isModifierClick(
  { metaKey, ctrlKey }: Pick<MouseEvent, 'metaKey' | 'ctrlKey'>,
  platformText = navigator.platform ?? '',
): boolean {
  return /mac|iphone|ipad|ipod/i.test(platformText) ? metaKey : ctrlKey;
}
