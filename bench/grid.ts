// Scrolls 100,000 items of 200 attributes down and sideways while more arrive, against an empty list of that length.
import type { Browser } from 'playwright-core';
import { openBuiltPage } from '../test/support/page';
import { launchBrowser } from '../test/support/window/openTab';
import type { ScrollTimes } from './grid/main';
import { compare, conclude, median } from './harness';

/** A screen shows 60 frames in a second. */
const FRAME_TIME = 1000 / 60;

const built = await openBuiltPage({ config: 'bench/grid/vite.config.ts', file: 'index.html' });
// Frames as fast as they can be drawn, or every quick frame would seem to take as long as the screen does.
const browser = await launchBrowser(['--disable-frame-rate-limit', '--disable-gpu-vsync']);
try {
  const [ours, reference] = await Promise.all([openPage(browser, 'table'), openPage(browser, 'empty')]);
  const ratio = await compare({ ours, reference, pairs: 5 });
  conclude({ name: 'grid', ratio, limit: 12 });
} finally {
  await browser.close();
  await built.dispose();
}

/** Gives a function that scrolls through the page's list, and then the time of the median frame. */
async function openPage(browser: Browser, content: 'table' | 'empty'): Promise<() => Promise<number>> {
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await page.goto(new URL(`#${content}`, built.page.url()).href);
  await page.waitForFunction('window.scrollThrough');
  return async () => {
    await page.bringToFront();
    const { down, right } = (await page.evaluate('scrollThrough()')) as ScrollTimes;
    console.log(`${content}: down ${describe(down)}; right ${describe(right)}`);
    return median([...down, ...right]);
  };
}

function describe(times: readonly number[]): string {
  const sorted = times.toSorted((a, b) => a - b);
  const late = sorted[Math.floor(sorted.length * 0.95)]!;
  const dropped = sorted.filter(time => time > FRAME_TIME).length;
  return `${median(sorted).toFixed(1)} ms, 95 % within ${late.toFixed(1)} ms, ${dropped} of ${sorted.length} dropped`;
}
