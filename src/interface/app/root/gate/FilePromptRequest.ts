/** Asks the user to type a path or the name of a file, where the system's own dialogs cannot be had. */
export interface FilePromptRequest {
  title?: string | undefined;
  label: string;
  initial: string;
  /** The text of the button that answers. */
  button?: string | undefined;
  hint: string;
  /** Called exactly once; with nothing when the user cancels. */
  resolve(text?: string): void;
}
