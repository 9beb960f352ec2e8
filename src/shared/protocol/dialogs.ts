export interface FileFilter {
  name: string;
  /** Without the dot; "*" stands for any. */
  extensions: string[];
}

export interface SaveDialogOptions {
  title?: string;
  buttonLabel?: string;
  /** A proposed name, or a full path. */
  defaultPath?: string;
  filters?: FileFilter[];
}

export interface OpenDialogOptions extends SaveDialogOptions {
  properties?: ('openFile' | 'openDirectory' | 'createDirectory')[];
}

export interface SaveDialogResult {
  canceled: boolean;
  filePath?: string;
}

export interface OpenDialogResult {
  canceled: boolean;
  filePaths: string[];
}
