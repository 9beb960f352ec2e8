import { setImmediate as nextTurn } from 'node:timers/promises';
import { cleanup, configure, getConfig } from '@testing-library/react';
import { afterEach } from 'vitest';

const { asyncWrapper } = getConfig();

configure({
  // What a test waits for may take its time on a busy machine.
  asyncUtilTimeout: 10_000,
  // React draws in turns of its own. Where they come late, the library would go on before a click has shown its effect.
  asyncWrapper: callback =>
    asyncWrapper(async () => {
      const result = await callback();
      for (let turn = 0; turn < 3; turn++) await nextTurn();
      return result;
    }),
});

// jsdom lacks CSS.escape, which the control library calls to find elements by their id.
globalThis.CSS ??= { escape: (text: string) => text.replace(/[^\w-]/g, character => `\\${character}`) } as typeof CSS;

// Nothing ever gets another size in jsdom.
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

// It lays nothing out either, and so leaves nothing out. Some tests run without it.
if ('Element' in globalThis) Element.prototype.checkVisibility ??= () => true;

afterEach(cleanup);
