/*
 * Translates between the designer's filter operators and the words a schema uses for them. One
 * list feeds both lookup maps, so each pair is written once and the two directions agree.
 */
import type { DesignerFilterOperator } from '../model';

const words: readonly (readonly [DesignerFilterOperator, word: string])[] = [
  ['=', 'Equal'],
  ['!=', 'Not equal'],
  ['<', 'Less than'],
  ['<=', 'Less than or equal'],
  ['>', 'Greater than'],
  ['>=', 'Greater than or equal'],
  ['Begins With', 'Begins with'],
  ['Contains', 'Contains'],
  ['Not Contains', 'Does not contain'],
  ['Exists', 'Existing'],
  ['Not Exists', 'Not Existing'],
];

const wordsByOperator: ReadonlyMap<string, string> = new Map(words);
const operatorsByWord: ReadonlyMap<unknown, DesignerFilterOperator> = new Map(
  words.map(([operator, word]) => [word, operator]),
);

/** How a schema spells what a query asks. */
export function wordOfOperator(operator: string): string {
  return wordsByOperator.get(operator) ?? 'Equal';
}

/**
 * Case and spacing must match exactly; anything else, even a value that is not a text, becomes
 * "=".
 */
export function operatorOfWord(word: unknown): DesignerFilterOperator {
  return operatorsByWord.get(word) ?? '=';
}
