/*
 * Walks the text nodes of a page and compares the colour of each visible text with the backgrounds
 * painted beneath it, by the contrast formula of WCAG. All of it runs inside the browser, so the
 * helpers must stay within the callback. Background images are not taken into account.
 */
import type { Page } from 'playwright-core';

/** Lists the texts on screen that are too faint to read: under 4.5:1 on what they stand on. Disabled controls may be. */
export function findFaintTexts(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })!;
    type Color = [red: number, green: number, blue: number];

    /** Paints one colour over another, whatever notation either is written in. */
    function paint(colors: string[]): Color {
      // Without this, translucent colours would mix with those of the call before.
      canvas.clearRect(0, 0, 1, 1);
      for (const color of colors) {
        canvas.fillStyle = color;
        canvas.fillRect(0, 0, 1, 1);
      }
      const [red = 0, green = 0, blue = 0] = canvas.getImageData(0, 0, 1, 1).data;
      return [red, green, blue];
    }

    function luminance(color: Color): number {
      const [red, green, blue] = color.map(channel => {
        const part = channel / 255;
        return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
      }) as Color;
      return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
    }

    const ancestors = (element: Element | null): Element[] =>
      element ? [...ancestors(element.parentElement), element] : [];

    const faint: string[] = [];
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) {
      const text = texts.currentNode.textContent?.trim();
      const element = texts.currentNode.parentElement;
      if (!text || !element?.checkVisibility({ opacityProperty: true })) continue;
      const path = ancestors(element);
      // Skips texts in half-transparent parts, since `paint` knows nothing of an element's
      // opacity.
      if (path.some(part => Number(getComputedStyle(part).opacity) < 1)) continue;

      // Goes from the root inwards; white comes first because a page without a background shows
      // it.
      const ground = ['white', ...path.map(part => getComputedStyle(part).backgroundColor)];
      const [light, dark] = [paint([...ground, getComputedStyle(element).color]), paint(ground)]
        .map(luminance)
        .sort((first, second) => second - first) as [number, number];
      // Grey #777777 on white gives 1.05 / 0.234, about 4.48, and is listed.
      const ratio = (light + 0.05) / (dark + 0.05);
      if (ratio < 4.5) faint.push(`${ratio.toFixed(2)} ${text.slice(0, 60)}`);
    }
    return faint;
  });
}
