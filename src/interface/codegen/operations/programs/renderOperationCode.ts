/*
 * Picks the renderer for the chosen language and hands it the operation unchanged; both renderers
 * take the same arguments.
 */
import type { BuiltOperation } from '../request/buildOperationParams';
import type { OperationType } from '../request/OperationFormData';
import type { ProgramPlace } from './ProgramPlace';
import { renderJavaScriptOperation } from './renderJavaScriptOperation';
import { renderPythonOperation } from './renderPythonOperation';

export type OperationLanguage = 'javascript' | 'python';

export function renderOperationCode(
  language: OperationLanguage,
  operation: BuiltOperation,
  operationType: OperationType,
  place: ProgramPlace,
): string {
  // Everything other than "python" is rendered as JavaScript, so a new language needs a branch
  // here.
  const render = language === 'python' ? renderPythonOperation : renderJavaScriptOperation;
  return render(operation, operationType, place);
}
