/*
 * Splits the text of a path into its steps and swaps the placeholders among them for the names
 * they stand for.
 */
import { parseDocumentPath } from '../text/documentPath';
import type { ItemPath } from '../values';
import { UnsupportedUpdateError } from './UnsupportedUpdateError';

/** Reads a path of an expression, whose names may be placeholders. */
export function parseExpressionPath(text: string, names: Record<string, string> = {}): ItemPath {
  if (text.trim() === '') throw new UnsupportedUpdateError('The path is empty.');
  // Swapping after the split keeps a name whole: with "#a" standing for "x.y", the result has one
  // step "x.y".
  return parseDocumentPath(text.trim()).map(step =>
    typeof step === 'string' && step.startsWith('#') ? nameOf(step, names) : step,
  );
}

function nameOf(placeholder: string, names: Record<string, string>): string {
  if (!Object.hasOwn(names, placeholder)) {
    throw new UnsupportedUpdateError(`Unknown attribute name placeholder ${placeholder}.`);
  }
  return names[placeholder]!;
}
