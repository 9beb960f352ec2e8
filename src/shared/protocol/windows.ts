import type { AttributeDefinition, KeySchemaElement } from './tables';

/** What an item-editor window shows, sent to it as soon as its page is ready. */
export interface EditorData {
  tablePath: string;
  /** The item as JSON text. */
  item: string;
  keySchema: KeySchemaElement[];
  tabKey: string;
  attributeDefinitions: AttributeDefinition[];
}

export interface SaveItemRequest {
  /** The edited item. */
  params: unknown;
  /** The item as the editor received it. */
  orgItem: unknown;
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
