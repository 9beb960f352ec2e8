/*
 * Decodes one frame into an id, a channel and a payload, runs the matching desktop service, and
 * encodes its result or its error under the same id, so that the asker can match the answer to its
 * request.
 */
import type { DesktopServices } from '../../../backend/messaging/desktopServices';
import { DESKTOP_SERVICE_CHANNELS } from '../../../shared/protocol/channels';
import type { SendFunction } from '../../../shared/protocol/messaging';
import { decodeTransportFrame, encodeTransportFrame } from '../../../shared/protocol/transport';
import { messageOf } from '../../../shared/text/causes';

/** Lets the main process answer a request for what exists only there. Takes and gives a frame; never fails. */
export async function answerServiceRequest(
  services: DesktopServices | undefined,
  frame: string,
  send: SendFunction,
): Promise<string> {
  const { id, channel, payload } = decodeTransportFrame(frame) as { id: number; channel: string; payload: unknown };
  try {
    // A channel outside the list leaves the name undefined, so text from the frame is not itself
    // used as a property key.
    const name = DESKTOP_SERVICE_CHANNELS.find(candidate => candidate === channel);
    const serve = name && services?.[name];
    if (!serve) throw new Error('Unsupported desktop service');
    return encodeTransportFrame({ id, result: await serve({ sender: { send } }, payload as never) });
  } catch (failure) {
    return encodeTransportFrame({ id, error: messageOf(failure) });
  }
}
