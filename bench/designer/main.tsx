import { createRoot } from 'react-dom/client';
import '../../src/interface/ui/styles/index.css';
import { DesignerErrorBoundary } from '../../src/interface/designer';
import { showModel } from '../../src/interface/designer/model';
import { setPlatform } from '../../src/interface/platform';
import { createFakePlatform } from '../../test/support/fakePlatform';
import { benchModel } from './benchModel';

/** How long the page took until the frame that shows the change, in milliseconds. */
export interface TypingTimes {
  keys: number[];
  /** Leaving the cell, which puts the text into the model. */
  commits: number[];
}

const CELLS = 5;
const KEYS = 20;

setPlatform(createFakePlatform());
const rowCount = Number(location.hash.slice(1));
showModel('bench', benchModel(rowCount));
localStorage.setItem('SHOW_SINGLE_TABLE_DESIGNER_TUTORIAL', '0');
createRoot(document.getElementById('root')!).render(
  <DesignerErrorBoundary
    tabKey="bench"
    onExport={() => {}}
    onOnetableExport={() => {}}
    onDynamoDBToolboxModelExport={() => {}}
    setNewTableInitialData={() => {}}
  />,
);

/** Types into some cells of the table view, one after the other. */
async function typeIntoCells(): Promise<TypingTimes> {
  const times: TypingTimes = { keys: [], commits: [] };
  document.querySelector<HTMLElement>('#tableView')!.click();
  await timeOf(() => {});
  for (let cell = 0; cell < CELLS; cell++) {
    const field = document.querySelector<HTMLInputElement>(`#input-attribute3-${cell}`)!;
    await timeOf(() => field.focus());
    for (let key = 0; key < KEYS; key++) {
      times.keys.push(await timeOf(() => document.execCommand('insertText', false, 'x')));
    }
    times.commits.push(await timeOf(() => field.blur()));
  }
  return times;
}

/** Changes the page right before a frame, so that the time holds no waiting for the screen. */
function timeOf(change: () => unknown): Promise<number> {
  return new Promise(resolve => {
    requestAnimationFrame(() => {
      const start = performance.now();
      change();
      const drawn = new MessageChannel();
      drawn.port1.onmessage = () => resolve(performance.now() - start);
      drawn.port2.postMessage(undefined);
    });
  });
}

Object.assign(window, { typeIntoCells });
