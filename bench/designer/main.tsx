import { createRoot } from 'react-dom/client';
import '../../src/interface/ui/styles/index.css';
import { SingleTableDesigner } from '../../src/interface/designer';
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
  <div className="flex h-screen flex-col">
    <SingleTableDesigner
      tabKey="bench"
      onExport={() => {}}
      onOnetableExport={() => {}}
      onDynamoDBToolboxModelExport={() => {}}
      setNewTableInitialData={() => {}}
    />
  </div>,
);

/** Types into some cells of the table view, one after the other. */
async function typeIntoCells(): Promise<TypingTimes> {
  const times: TypingTimes = { keys: [], commits: [] };
  document.querySelector<HTMLElement>('#tableView')?.click();
  await nextFrame();
  for (let cell = 0; cell < CELLS; cell++) {
    const field = document.querySelector<HTMLInputElement>(`#input-attribute3-${cell}`)!;
    field.focus();
    await nextFrame();
    for (let key = 0; key < KEYS; key++) {
      times.keys.push(await timeOf(() => document.execCommand('insertText', false, 'x')));
    }
    times.commits.push(await timeOf(() => field.blur()));
  }
  return times;
}

async function timeOf(change: () => unknown): Promise<number> {
  const start = performance.now();
  change();
  await nextFrame();
  return performance.now() - start;
}

/** Resolves when a frame with everything so far has been drawn. */
function nextFrame(): Promise<void> {
  return new Promise(resolve => {
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve();
      port2.postMessage(undefined);
    });
  });
}

Object.assign(window, { typeIntoCells });
