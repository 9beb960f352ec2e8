/**
 * A value of a DynamoDB item as plain JSON that loses nothing.
 * What plain JSON cannot hold stands in an object with one member: see the four tags.
 */
export type LosslessValue =
  | null
  | string
  | boolean
  | number
  | NumberTag
  | BinaryTag
  | SetTag
  | MapTag
  | LosslessValue[]
  | { [name: string]: LosslessValue };

/** A number that a double would change, as its text. */
export interface NumberTag {
  $number: string;
}
/** Bytes as padded base64. */
export interface BinaryTag {
  $binary: string;
}
/** A DynamoDB set: texts, numbers or binary values, never mixed, never empty. */
export interface SetTag {
  $set: LosslessValue[];
}
/** A map whose own members would read as a tag. */
export interface MapTag {
  $map: { [name: string]: LosslessValue };
}

/** An item, a key or a part of one: attribute names and their values. */
export type Item = { [name: string]: LosslessValue };
