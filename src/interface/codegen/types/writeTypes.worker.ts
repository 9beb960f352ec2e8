/*
 * Answers each request message with one reply, holding either the written types or the message of
 * the error that stopped them.
 */
import { messageOf } from '../../../shared/text/causes';
import { type TypesRequest, writeTypes } from './writeTypes';

export type TypesReply = { text: string } | { failure: string };

self.onmessage = async ({ data }: MessageEvent<TypesRequest>) => {
  self.postMessage(await replyTo(data));
};

async function replyTo(request: TypesRequest): Promise<TypesReply> {
  try {
    return { text: await writeTypes(request) };
  } catch (error) {
    return { failure: messageOf(error) };
  }
}
