/** Asks a service to write code for a table. Only the table's structure goes there, never an item. */
export type CodeCompletionRequest =
  | {
      provider: 'sorvanta';
      language: string;
      /** What the code should do. */
      text: string;
      /** The table's description as JSON text. */
      schema: string;
    }
  | { provider: 'openai'; prompt: string /** The user's own. */; apiKey: string };

export type CodeCompletionReply =
  | { code: string /** How often the service was used lately. */; budget?: number | undefined; error?: undefined }
  | { error: string };
