/*
 * Holds the colours of the code editors as two themes, one light and one dark. `TextEditor`
 * defines both under the names below whenever it creates an editor, and switches between them as
 * the page's theme changes. The dark one is assembled from a table that lists tokens by style,
 * while the light one adjusts SQL alone. Both get their SQL rules from the same helper.
 */
import type { editor } from 'monaco-editor/editor';

export const DARK_THEME = 'ziradozirida';
/**
 * This is the library's own name for its light theme, so defining it adjusts the built-in theme
 * instead of adding another.
 */
export const LIGHT_THEME = 'vs';

/**
 * A row of the table states its style once; the token is added when the rows are spread into
 * rules.
 */
type Style = Omit<editor.ITokenThemeRule, 'token'>;

/** Where a token stands in two rows, the later one counts. */
const tokenStyles: [style: Style, ...tokens: string[]][] = [
  [{ background: '1D1F21' }, ''],
  [{ foreground: '969896' }, 'comment'],
  [{ foreground: 'ced1cf' }, 'keyword.operator.class', 'constant.other', 'source.php.embedded.line'],
  [
    { foreground: 'cc6666' },
    'variable',
    'support.other.variable',
    'string.other.link',
    'string.regexp',
    'entity.name.tag',
    'entity.other.attribute-name',
    'meta.tag',
    'declaration.tag',
    'markup.deleted.git_gutter',
  ],
  [
    { foreground: 'de935f' },
    'constant.numeric',
    'constant.language',
    'support.constant',
    'constant.character',
    'variable.parameter',
    'punctuation.section.embedded',
    'keyword.other.unit',
  ],
  [{ foreground: 'f0c674' }, 'entity.name.class', 'entity.name.type.class', 'support.type', 'support.class'],
  [
    { foreground: 'b5bd68' },
    'string',
    'constant.other.symbol',
    'entity.other.inherited-class',
    'markup.heading',
    'markup.inserted.git_gutter',
  ],
  [{ foreground: '8abeb7' }, 'keyword.operator', 'constant.other.color'],
  [
    { foreground: '81a2be' },
    'entity.name.function',
    'meta.function-call',
    'support.function',
    'keyword.other.special-method',
    'meta.block-level',
    'markup.changed.git_gutter',
  ],
  [{ foreground: 'b294bb' }, 'keyword', 'storage', 'storage.type', 'entity.name.tag.css'],
  [{ foreground: 'ced2cf', background: 'df5f5f' }, 'invalid'],
  [{ foreground: 'ced2cf', background: '82a3bf' }, 'meta.separator'],
  [{ foreground: 'ced2cf', background: 'b798bf' }, 'invalid.deprecated'],
  [
    { foreground: 'ffffff' },
    'markup.inserted.diff',
    'markup.deleted.diff',
    'meta.diff.header.to-file',
    'meta.diff.header.from-file',
  ],
  [{ foreground: '718c00' }, 'markup.inserted.diff', 'meta.diff.header.to-file'],
  [{ foreground: 'c82829' }, 'markup.deleted.diff', 'meta.diff.header.from-file'],
  [{ foreground: 'ffffff', background: '4271ae' }, 'meta.diff.header.from-file', 'meta.diff.header.to-file'],
  [{ foreground: '3e999f', fontStyle: 'italic' }, 'meta.diff.range'],
];

/** The library has colours of its own for SQL, which are hard to read: they need a rule for that language. */
function sqlRules(colors: Record<'string' | 'operator' | 'predefined', string>): editor.ITokenThemeRule[] {
  // `{ string: 'a31515' }` becomes the rule `{ token: 'string.sql', foreground: 'a31515' }`. The
  // longer name is the closer match, so it beats a rule for plain `string`.
  return Object.entries(colors).map(([token, foreground]) => ({ token: `${token}.sql`, foreground }));
}

/**
 * Everything but these three SQL colours is inherited from the base.
 */
export const lightTheme: editor.IStandaloneThemeData = {
  base: 'vs',
  inherit: true,
  rules: sqlRules({ string: 'a31515', operator: '4f5b66', predefined: '795e26' }),
  colors: {},
};

/**
 * Flattening keeps the order of the rows, which decides between repeated tokens:
 * `markup.inserted.diff` first gets `ffffff`, then `718c00`, and ends up with the second. The SQL
 * colours repeat those of the rows for `string`, `keyword.operator` and `support.function`, so
 * change them in both places. `editor.background` also appears in the table's first row and in the
 * class names of `CodeEditor`, whose container would otherwise differ from the editor inside it.
 */
export const darkTheme: editor.IStandaloneThemeData = {
  base: 'vs-dark',
  inherit: true,
  rules: [
    ...tokenStyles.flatMap(([style, ...tokens]) => tokens.map(token => ({ token, ...style }))),
    ...sqlRules({ string: 'b5bd68', operator: '8abeb7', predefined: '81a2be' }),
  ],
  colors: {
    'editor.foreground': '#C5C8C6',
    'editor.background': '#1D1F21',
    'editor.selectionBackground': '#373B41',
    'editor.lineHighlightBackground': '#282A2E',
    'editorCursor.foreground': '#AEAFAD',
    'editorWhitespace.foreground': '#4B4E55',
    'editorLineNumber.foreground': '#8F9499',
  },
};
