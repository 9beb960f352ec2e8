/** For a native input whose text the browser should neither complete nor correct. */
export const PLAIN_TEXT = { autoComplete: 'off', spellCheck: false } as const;
