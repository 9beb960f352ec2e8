/*
 * Drives a ScriptRunner with a fake worker and a send function whose answers the test holds back.
 * That makes the limit on simultaneous calls visible, and shows what happens to waiting calls on a
 * stop.
 */
import { expect, test, vi } from 'vitest';
import type { TerminalReply } from '../../shared/protocol/tableTools';
import { ScriptRunner } from './ScriptRunner';
import type { MessageOfScript, MessageToScript } from './scriptMessages';

/**
 * Hoisted because vi.mock is moved above the imports, and its factory needs this object.
 */
const worker = vi.hoisted(() => ({
  onmessage: (_event: { data: MessageOfScript }) => {},
  received: [] as MessageToScript[],
  postMessage: (message: MessageToScript) => void worker.received.push(message),
  terminate: () => {},
}));
vi.mock('./worker/scriptWorker?worker', () => ({
  default: function ScriptWorker() {
    return worker;
  },
}));

test('a script may start any number of changes at once, and those that wait end with it', async () => {
  const answers: ((reply: TerminalReply) => void)[] = [];
  const runner = new ScriptRunner('work#eu-west-1#Orders', () => new Promise(resolve => answers.push(resolve)));
  // A timer fires only after the pending promise callbacks have run.
  const settle = () => new Promise(resolve => setTimeout(resolve));
  void runner.run({ code: '' });
  for (let id = 0; id < 100; id++) worker.onmessage({ data: { kind: 'call', id, method: 'put', params: {} } });
  await settle();
  expect(answers).toHaveLength(32);
  // splice(0) empties the list, so the next count covers new calls only.
  for (const answer of answers.splice(0)) answer({ result: {} });
  await settle();
  expect(answers).toHaveLength(32);
  expect(worker.received.filter(({ kind }) => kind === 'reply')).toHaveLength(32);

  // Of 100 calls, 32 are answered, 32 are open and 36 still wait; answering the open ones must
  // start none of those.
  runner.stop();
  for (const answer of answers.splice(0)) answer({ result: {} });
  await settle();
  expect(answers).toEqual([]);
});
