import { setTimeout as wait } from 'node:timers/promises';
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { checkPayload } from '../../../shared/protocol/payloadShape';
import type { ItemOperationResult, KnownWrites, RecentWrites } from '../../../shared/protocol/tables';
import { logger } from '../../logging/logger';
import { AnswerStream } from './AnswerStream';
import { journal } from './itemOperationHandlers';
import type { News } from './WriteJournal';

const LOOK_EVERY_MS = 200;

/**
 * Tells a page that was just opened what was written without its knowledge; of a save that is still under way, once more
 * when it is over. After that it hears now and then how far it knows everything.
 */
export function handleRecentWritesRequest(send: SendFunction): Listener<'RECENT_WRITES_REQUEST'> {
  async function tellNews({ pageId, upTo }: KnownWrites): Promise<void> {
    const news = await journal.readNews(upTo);
    await tellSaves(news.saves);
    for (const work of news.openWork) send('TABLE_WORK_OPEN', work);
    void followRunning({ pageId, upTo }, news);
  }

  async function followRunning({ pageId, upTo: knownUpTo }: KnownWrites, { saves, upTo }: News): Promise<void> {
    const running = [...saves.keys()].filter(id => saves.get(id)?.status === 'running');
    while (running.some(id => journal.isRunning(id))) await wait(LOOK_EVERY_MS, undefined, { ref: false });
    const news = running.length > 0 ? await journal.readNews(upTo) : undefined;
    if (!journal.isOpen(pageId)) return;
    const ended = running.flatMap(id => {
      const save = news?.saves.get(id);
      return save ? [[id, { ...save, wasRunning: true }] as const] : [];
    });
    await tellSaves(new Map(ended));
    // It knows everything by now, and is still to hear how far that is.
    journal.follow(knownUpTo, number => send('WRITES_TOLD', { pageId, upTo: number }));
  }

  async function tellSaves(saves: ReadonlyMap<string, RecentWrites>): Promise<void> {
    for (const save of saves.values()) await tellSave(send, save);
    journal.close([...saves.keys()].filter(id => saves.get(id)?.status === 'cut-off'));
  }

  return async (_event, received) => {
    const { payload, wrong } = checkPayload<KnownWrites>(received, { pageId: 'text', upTo: 'number' });
    if (wrong.length > 0) logger.error('RECENT_WRITES_REQUEST has no valid payload', wrong);
    journal.openPage(payload.pageId);
    await tellNews(payload);
  };
}

/** In several messages when there is much to tell. Only the last one says how the save has ended. */
async function tellSave(send: SendFunction, save: RecentWrites): Promise<void> {
  const parts: ItemOperationResult[][] = [];
  const ids = save.results.map(({ id }) => id);
  const stream = new AnswerStream(ids, part => parts.push(part));
  for (const result of save.results) stream.add(result);
  stream.flush();
  const last = parts.pop() ?? [];
  const tell = async (part: Pick<RecentWrites, 'results' | 'status'>) => {
    await send.hasRoom?.();
    send('RECENT_WRITES_RESULT', { ...save, ...part });
  };
  for (const results of parts) await tell({ results, status: 'running' });
  await tell({ results: last, status: save.status });
}
