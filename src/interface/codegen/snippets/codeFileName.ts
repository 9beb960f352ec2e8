import type { TargetId } from '../literals/escapeForTarget';
import { kebabCaseName, pascalCaseName, snakeCaseName } from '../literals/names';
import type { CodeTarget } from './codeTargets';

const OTHER_STYLES: Partial<Record<TargetId, (text: string) => string>> = {
  python: snakeCaseName,
  'go-v1': snakeCaseName,
  'go-v2': snakeCaseName,
  rust: snakeCaseName,
  csharp: pascalCaseName,
};

/** The name that a file with code about the table has in the language's own style. */
export function codeFileName(
  tableName: string,
  { target, extension }: Pick<CodeTarget, 'target' | 'extension'>,
): string {
  const nameOf = OTHER_STYLES[target] ?? kebabCaseName;
  return `${nameOf(kebabCaseName(tableName) ? tableName : 'table')}.${extension}`;
}
