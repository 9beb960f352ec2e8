import { vi } from 'vitest';

/** jsdom has no layout: gives every element a size, so that a grid draws the cells that fit into it. */
export function pretendGridSize(width: number, height: number): void {
  vi.spyOn(HTMLElement.prototype, 'clientWidth', 'get').mockReturnValue(width);
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(height);
  Element.prototype.scrollIntoView ??= () => {};
}
