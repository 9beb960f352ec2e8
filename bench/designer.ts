// Types into cells of a model with 2,000 items of 30 attributes, against one with 20 such items.
import type { Browser } from 'playwright-core';
import { openBuiltPage } from '../test/support/page';
import { launchBrowser } from '../test/support/window/openTab';
import type { TypingTimes } from './designer/main';
import { compare, conclude, median } from './harness';

const built = await openBuiltPage({ config: 'bench/designer/vite.config.ts', file: 'index.html' });
// Frames as fast as they can be drawn, or both would seem to take as long as the screen does.
const browser = await launchBrowser(['--disable-frame-rate-limit', '--disable-gpu-vsync']);
try {
  const [ours, reference] = await Promise.all([openPage(browser, 2000), openPage(browser, 20)]);
  const ratio = await compare({ ours, reference, pairs: 5 });
  conclude({ name: 'designer', ratio, limit: 2 });
} finally {
  await browser.close();
  await built.dispose();
}

/** Gives a function that types into the page's model, and then the time of the median key. */
async function openPage(browser: Browser, rowCount: number): Promise<() => Promise<number>> {
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await page.goto(new URL(`#${rowCount}`, built.page.url()).href);
  await page.waitForFunction('window.typeIntoCells');
  return async () => {
    await page.bringToFront();
    const { keys, commits } = (await page.evaluate('typeIntoCells()')) as TypingTimes;
    console.log(
      `${rowCount} items: a key ${median(keys).toFixed(2)} ms, leaving the cell ${median(commits).toFixed(1)} ms`,
    );
    return median(keys);
  };
}
