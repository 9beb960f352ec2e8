import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

process.env.TZ = 'UTC';
// The pinned releases are the last ones for Node 20; the SDK need not say so in every test.
process.env.AWS_SDK_JS_NODE_VERSION_SUPPORT_WARNING_DISABLED = 'true';

/** What a test expects to come may take its time on a busy machine. */
const patient = { poll: { timeout: 10_000 } };

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          environment: 'node',
          include: ['src/{shared,backend,shell}/**/*.test.ts', 'test/support/**/*.test.ts', 'scripts/**/*.test.mjs'],
          testTimeout: 20_000,
          expect: patient,
        },
      },
      {
        plugins: [react()],
        test: {
          name: 'interface',
          environment: 'jsdom',
          setupFiles: ['test/support/jsdom.ts'],
          // Typing letter by letter takes its time on a busy machine.
          testTimeout: 20_000,
          expect: patient,
          // There, too, an answer may be drawn a moment after a test has looked for it.
          retry: 2,
          include: ['src/interface/**/*.test.{ts,tsx}'],
        },
      },
      {
        test: {
          name: 'window',
          environment: 'node',
          include: ['test/e2e/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          expect: patient,
          maxWorkers: 2,
          // A window may come late, or without the focus, while other programs keep the machine busy.
          retry: 2,
          // Windows need the machine to themselves: they come after the quick tests.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
