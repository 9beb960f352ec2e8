/**
 * Items are often pasted as a single long line. Wrapped, the user can read it, and the editor does not draw thousands of
 * its signs anew at every key.
 */
export const jsonEditorOptions = { wordWrap: 'on', stickyScroll: { enabled: false } } as const;
