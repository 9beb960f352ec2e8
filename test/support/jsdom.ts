import { cleanup } from '@testing-library/react';
import { afterEach } from 'vitest';

// jsdom lacks CSS.escape, which the control library calls to find elements by their id.
globalThis.CSS ??= { escape: (text: string) => text.replace(/[^\w-]/g, character => `\\${character}`) } as typeof CSS;

// Nothing ever gets another size in jsdom.
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

afterEach(cleanup);
