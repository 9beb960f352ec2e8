import type { AttributeDefinition, KeySchemaElement } from './tables';

/** By which an item is found again that was opened in an editor, whatever has happened to it meanwhile. */
export interface OpenedItem {
  /** When that was, in milliseconds since 1970. */
  at: number;
  /** Whether the editor got all attributes of the item. */
  isWhole: boolean;
  /** The waiting change that adds the item, or gives it another key than the old one. */
  addition?: { id: string; oldKey?: unknown };
  /** The waiting change of a stored item that the editor shows with it. */
  changeId?: string;
  /** The names of the attributes that it gives new values, unless it gives the item another key. */
  changedNames?: string[];
}

/** What an item-editor window shows, sent to it as soon as its page is ready. */
export interface EditorData {
  tablePath: string;
  /** The item as JSON text. */
  item: string;
  keySchema: KeySchemaElement[];
  tabKey: string;
  attributeDefinitions: AttributeDefinition[];
  opened: OpenedItem;
}

export interface SaveItemRequest {
  /** The edited item. */
  params: unknown;
  /** The item as the editor received it. */
  orgItem: unknown;
  /** As the editor received it. */
  opened: OpenedItem;
  tablePath: string;
  tabKey: string;
  keySchema: KeySchemaElement[];
  requestId?: string;
}

export interface RelayedSaveItemRequest extends SaveItemRequest {
  editorWindowId: number | undefined;
}

export interface SaveItemResult {
  requestId?: string;
  editorWindowId?: number;
  success: boolean;
  error?: string;
}

export type SaveItemOutcome = Omit<SaveItemResult, 'editorWindowId'>;

/** The secrets that the page may keep in protected storage. */
export type SecretName = 'openaiApiKey';

export interface SecretRequest {
  name: SecretName;
}
export interface ReadSecretReply {
  /** False when the system offers no protected storage: a secret then lives as long as the program runs. */
  isProtected: boolean;
  value?: string;
  error?: string;
}
export interface WriteSecretRequest extends SecretRequest {
  /** Absent or empty removes the secret. */
  value?: string;
}
export interface WriteSecretReply {
  isProtected: boolean;
  error?: string;
}

export interface BrowserSaveTextRequest {
  requestId: string;
  /** "browser-file:" and the id of a download. */
  fileName: string;
  contents: string;
}
