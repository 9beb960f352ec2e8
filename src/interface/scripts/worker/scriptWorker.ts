import type { TerminalReply, TerminalRequest } from '../../../shared/protocol/tableTools';
import type { MessageOfScript, MessageToScript } from '../scriptMessages';
import { createTerminalDb } from './createTerminalDb';
import { runScript } from './runScript';

/*
 * The place of scripts that are written while the program runs. Its file is served with a policy of its own: code made
 * at run time is allowed in here, while the page's code and the network are out of reach.
 */

interface WaitingCall {
  resolve(reply: TerminalReply): void;
  reject(error: Error): void;
}

const waiting = new Map<number, WaitingCall>();
let lastId = 0;

const post = (message: MessageOfScript) => self.postMessage(message);

const db = createTerminalDb((request: Omit<TerminalRequest, 'tablePath'>) => {
  lastId += 1;
  const id = lastId;
  post({ kind: 'call', id, ...request });
  return new Promise((resolve, reject) => void waiting.set(id, { resolve, reject }));
});

self.onmessage = async ({ data }: MessageEvent<MessageToScript>) => {
  if (data.kind === 'run') {
    post({ kind: 'end', outcome: await runScript(data.script, db) });
    return;
  }
  const call = waiting.get(data.id);
  waiting.delete(data.id);
  if ('reply' in data) call?.resolve(data.reply);
  else call?.reject(new Error(data.failure));
};

// The page takes every error that it hears of for one of this file.
self.addEventListener('error', event => {
  event.preventDefault();
  console.error(event.error);
});
