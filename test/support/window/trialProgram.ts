import { createShellApp } from '../../../src/shell/desktop/createShellApp';

/** The smallest program with a window. Takes its options as JSON and tells on standard output what happens. */
const app = createShellApp({
  ...JSON.parse(process.argv[2] ?? ''),
  reportError: (message, error) => console.error(message, error),
});

async function openWindow(): Promise<void> {
  const window = app.createWindow({ width: 700, height: 500 });
  window.page.on('accelerator', id => console.log(id));
  await window.page.load('/');
  console.log(`windows: ${app.windows.length}`);
}

app.services.provide('applicationMenu', () => undefined);
app.on('activated', () => void openWindow());
app.on('all-windows-closed', () => void app.quit());
process.once('SIGTERM', () => void app.quit());

if (await app.acquireLock()) await openWindow();
else console.log('runs already');
