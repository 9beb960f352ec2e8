/** One table as a sheet: its keys, its indexes and sample items. Stored as it stands, and never changed in place. */
export interface DesignerModel {
  /** The model is stored under this name, and keeps it. */
  readonly modelName: string;
  readonly createdAt: string;
  readonly updatedAt?: string;
  /** The attribute that tells what kind of thing an item is. */
  readonly entityTypeAttributeName: string;
  readonly data: readonly DesignerRow[];
  /** The first one is the key of the table itself. */
  readonly indexes: readonly DesignerIndex[];
  /** Attributes that the grid hides. */
  readonly excludedColumns: readonly string[];
}

/** A sample item: its cells by the names of their attributes. Read them with `cellOf` and `cellsOf`. */
export interface DesignerRow {
  readonly __id: string;
  readonly [attribute: string]: DesignerAttributeValue | string | undefined;
}

export type Cells = Readonly<Record<string, DesignerAttributeValue>>;

export interface DesignerAttributeValue {
  /** Usually a `DesignerAttributeType`; files may hold others, see `normalizeAttributeType`. */
  readonly type: string;
  /** Of a cell with a template: the text that the template gave. */
  readonly value?: unknown;
  readonly template?: string;
}

export interface DesignerIndex {
  readonly name: string;
  readonly hash: string;
  readonly sort?: string;
  /** The grid shows the keys of this index. */
  readonly isSelected: boolean;
  /** Missing on the key of the table; elsewhere missing means "ALL". */
  readonly projection?: Projection;
  /** Only with "INCLUDE". */
  readonly projectedAttributes?: readonly string[];
}

export type Projection = 'ALL' | 'KEYS_ONLY' | 'INCLUDE';

export type DesignerAttributeType =
  'string' | 'number' | 'boolean' | 'null' | 'map' | 'list' | 'stringSet' | 'numberSet' | 'binary' | 'binarySet';

/** What the items of one entity type have in common, taken from the first of them. */
export interface EntityModel {
  readonly type: string;
  readonly attributes: Readonly<Record<string, EntityAttribute>>;
}

export interface EntityAttribute {
  readonly type: string;
  /** The value of an attribute that nobody has filled in. */
  readonly default: string;
  readonly template?: string | undefined;
}

/** What the user looks for in query mode. */
export interface DesignerQuery {
  /** The name of an index. */
  readonly currentIndex: string;
  /** Without it the query selects nothing, and all rows show. */
  readonly pkValue: string;
  readonly skOperator: DesignerFilterOperator;
  readonly skValue: string;
  readonly filterExpressions: readonly DesignerFilterExpression[];
}

/** A query that the user saved with the model. Its name is unique there. */
export interface AccessPattern extends DesignerQuery {
  readonly name: string;
  readonly description?: string;
  /** "Query" and others. */
  readonly operation?: string;
}

export interface DesignerFilterExpression {
  readonly id: string;
  readonly attributeName: string;
  readonly attributeValue: string;
  /** Only decides which operators are offered. */
  readonly attributeType: DesignerFilterAttributeType;
  readonly operator: DesignerFilterOperator;
  readonly logicalEvaluation: 'AND';
  /** In milliseconds since 1970. */
  readonly createdAt: number;
}

export type DesignerFilterAttributeType = 'String' | 'Binary' | 'Number' | 'Boolean' | 'Null';

export type DesignerFilterOperator =
  '=' | '!=' | '>' | '<' | '>=' | '<=' | 'Contains' | 'Not Contains' | 'Begins With' | 'Exists' | 'Not Exists';

/** As they are stored: what an older version or a workspace file left out is missing here as well. */
export interface DesignerSettings {
  /** Characters of an item's other attributes that the raw JSON view shows. */
  readonly attributesTruncateLength?: number;
  readonly entityTypeAttributePosition?: string;
}
