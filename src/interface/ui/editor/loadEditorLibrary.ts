import { useEffect, useState } from 'react';

export type EditorLibrary = typeof import('./editorLibrary');

let loaded: EditorLibrary | undefined;
let loading: Promise<EditorLibrary> | undefined;

/**
 * Loads what code editors are made of, about a megabyte. Called while the program is idle, it lets the first editor
 * appear at once.
 */
export function loadEditorLibrary(): Promise<EditorLibrary> {
  loading ??= import('./editorLibrary').then(
    library => {
      loaded = library;
      return library;
    },
    error => {
      // The next editor tries again.
      loading = undefined;
      throw error;
    },
  );
  return loading;
}

/** The library, or nothing until it is there. */
export function useEditorLibrary(): EditorLibrary | undefined {
  const [library, setLibrary] = useState(loaded);
  useEffect(() => {
    if (!library) void loadEditorLibrary().then(setLibrary);
  }, [library]);
  return library;
}
