import type { Events, Invokes, Sends } from './channels';

/** The arguments after the channel's name: one payload, or nothing where a channel carries none. */
export type PayloadArguments<T> = undefined extends T ? [payload?: T] : [payload: T];

/**
 * Sends an event to the page that the backend works for. Does not fail when the page is gone, but may refuse a large one
 * for a browser that takes nothing any more.
 */
export interface SendFunction {
  <C extends keyof Events>(channel: C, ...payload: PayloadArguments<Events[C]>): void;
  /** Resolves when the page has taken most of what it was sent. Whoever sends page after page waits for it in between. */
  hasRoom?(): Promise<void>;
}

/** The page that a message came from. */
export interface MessageSender {
  /** Tells the pages of the desktop program apart; a browser session has just one page, without an id. */
  readonly id?: number;
  readonly send: SendFunction;
  once?(event: 'destroyed', listener: () => void): void;
  removeListener?(event: 'destroyed', listener: () => void): void;
}

export interface MessageEvent {
  readonly sender: MessageSender;
}

export type Listener<C extends keyof Sends> = (event: MessageEvent, payload: Sends[C]) => unknown;
export type Handler<C extends keyof Invokes> = (
  event: MessageEvent,
  payload: Invokes[C]['request'],
) => Promise<Invokes[C]['reply']> | Invokes[C]['reply'];

/** Where a backend attaches itself: the desktop program's own registry, or the router of a browser session. */
export interface ChannelRegistry {
  on<C extends keyof Sends>(channel: C, listener: Listener<C>): void;
  removeListener<C extends keyof Sends>(channel: C, listener: Listener<C>): void;
  /** A channel has one handler; a second one takes the place of the first. */
  handle<C extends keyof Invokes>(channel: C, handler: Handler<C>): void;
  removeHandler(channel: keyof Invokes): void;
}
