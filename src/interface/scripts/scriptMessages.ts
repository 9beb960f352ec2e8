import type { TerminalReply, TerminalRequest } from '../../shared/protocol/tableTools';
import type { Item } from '../../shared/values';

/** What the user's own scripts get beside the database. */
export interface TerminalScope {
  tableName: string;
  /** The names of the table's key attributes, partition key first. */
  keyNames: readonly string[];
  /** What the function `transform`, which the script must declare, is called with. */
  items: readonly Item[];
  /** Where modules are loaded from; absent in a browser. */
  modulesAddress: string | undefined;
}

export interface Script {
  code: string;
  /** Only for scripts that the user wrote: others get a database and a console, no modules and no network. */
  terminal?: TerminalScope;
}

export type ScriptOutcome =
  | {
      status: 'done';
      /** The list that the terminal's script returned, ready to be shown; absent when it returned anything else. */
      rows?: Item[] | undefined;
      wasPromise: boolean;
    }
  | {
      status: 'failed';
      /** The message, or whatever else was thrown as JSON. */
      text: string;
      hasMessage: boolean;
      wasPromise: boolean;
    }
  | { status: 'stopped' };

export type MessageToScript =
  | { kind: 'run'; script: Script }
  | { kind: 'reply'; id: number; reply: TerminalReply }
  | { kind: 'reply'; id: number; failure: string };

/** A call leaves out the table: the page knows for which one it started the script. */
export type MessageOfScript =
  ({ kind: 'call'; id: number } & Omit<TerminalRequest, 'tablePath'>) | { kind: 'end'; outcome: ScriptOutcome };
