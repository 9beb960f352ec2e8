type Literal = string;

export interface RunHint {
  command: string;
  kind: 'script' | 'program';
  /** The library reads the profiles of ~/.aws/config only when it is told to. */
  skipsConfigFile?: boolean;
}

/**
 * What a snippet is written from. All that comes from the table or the user is a finished literal of the language, so no
 * template can let it out.
 */
export interface CodeTemplateContext {
  method: 'query' | 'scan';
  /** The method as it stands inside names: "Query" or "Scan". */
  methodName: string;
  tableName: Literal;
  /** Databases of the user's own machine take any credentials instead. */
  profile: Literal | undefined;
  region: Literal;
  /** Only databases with an address of their own have one. */
  endpoint: Literal | undefined;
  /** What a client in JavaScript is made with. */
  clientOptions: Literal;
  indexName: Literal | undefined;
  keyConditionExpression: Literal | undefined;
  filterExpression: Literal | undefined;
  expressionAttributeNames: readonly (readonly [placeholder: Literal, name: Literal])[];
  expressionAttributeValues: readonly (readonly [placeholder: Literal, value: Literal])[];
  /** The same two as a command line takes them; only for the shell. */
  expressionAttributeNamesJson?: Literal | undefined;
  expressionAttributeValuesJson?: Literal | undefined;
  hasBinaryValue: boolean;
  /** The last items come first: with a limit, these are others. */
  isDescending: boolean;
  /** Empty unless the items are to be cast. */
  types: string;
  /** How to run the code with the tab's profile, without the signs of a comment. */
  usage: (run: RunHint) => string[];
  imports: boolean;
  errorHandling: boolean;
  example: boolean;
  runnable: boolean;
  comments: boolean;
}

/** Writes the code of one language. */
export type CodeTemplate = (context: CodeTemplateContext) => string;
