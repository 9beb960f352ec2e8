/** What the values of a whole file say of themselves. */
export interface FileHints {
  /** The columns whose texts mostly look like JSON. Nothing for a file that leaves the types to whoever reads it. */
  readonly jsonColumns: readonly string[] | undefined;
  /** The other columns with JSON in some of their texts. */
  readonly textColumnsWithJson: readonly string[];
  /** Whether a text of digits is one, and not a number that is written like all others. */
  readonly tellsTexts: boolean;
}

/** Turns the pieces of a file into its rows. Its failures name the row that they are about. */
export interface RowParser {
  /** Gives the rows that end in this piece. A failure may wait until the rows before it are given. */
  read(piece: Buffer): unknown[];
  /** Gives the rows that the end of the file completes. */
  end(): unknown[];
  /** Names what is being read, for the beginning of a sentence. */
  readonly place: string;
  /** Complete at the end of the file. */
  readonly hints: FileHints;
}

/**
 * No longer row is read. DynamoDB takes 400 KB, which may be several times as long in a file: with escaped characters,
 * for instance.
 */
export const MAX_ROW_BYTES = 4 * 1024 ** 2;

export const TOO_LONG = 'is longer than 4 MB. DynamoDB takes items of up to 400 KB.';
