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

/** Resolves with nothing when the user cancels. */
export function promptForText(request: Omit<FilePromptRequest, 'resolve'>): Promise<string | undefined> {
  return new Promise(resolve => {
    const detail: FilePromptRequest = { ...request, resolve };
    window.dispatchEvent(new CustomEvent('sorvanta:file-prompt', { detail }));
  });
}
