import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach } from 'vitest';
import { type BuiltPage, openBuiltPage } from './page';

/** The page of the control kit, as users of a keyboard and a mouse have it. */
export interface KitPage {
  readonly page: Page;
  /** What went wrong on the page so far. */
  readonly problems: readonly string[];
  section(name: string): Locator;
  /** One key after another. */
  press(...keys: string[]): Promise<void>;
}

/** Opens the page for the tests of a file; each of them finds it as new. */
export function kitPageForTests(): KitPage {
  let built: BuiltPage;
  beforeAll(async () => {
    built = await openBuiltPage({ config: 'vite.kit.config.ts', file: 'kit.html' });
  });
  afterAll(() => built?.dispose());
  beforeEach(async () => {
    await built.page.reload();
    await built.page.mouse.move(1, 1);
  });
  return {
    get page() {
      return built.page;
    },
    get problems() {
      return built.problems;
    },
    section: name => built.page.getByRole('region', { name, exact: true }),
    press: async (...keys) => {
      for (const key of keys) await built.page.keyboard.press(key);
    },
  };
}
