import type { FormValidation } from '@rjsf/utils';
import { readItem } from '../../request/buildItem';
import { keyFieldsOf, typedKeyValue } from '../../request/keyValues';
import type { OperationFormData, OperationTable, OperationType } from '../../request/OperationFormData';

/** Says beside a field what is wrong with it. */
export function validateOperationForm<Errors extends FormValidation<OperationFormData>>(
  form: OperationFormData,
  errors: Errors,
  { type, table }: { type: OperationType; table: OperationTable },
): Errors {
  const { key, updateExpressions = [], conditionExpressions = [] } = form;
  // The user fills in the form from above: an empty field is missed once there is something below it.
  const isKeyPassed = updateExpressions.length > 0 || conditionExpressions.length > 0;
  const isMissed = {
    partitionKey: isKeyPassed || Boolean(key?.sortKey),
    sortKey: isKeyPassed || (type === 'delete' && Boolean(key?.partitionKey)),
  };
  for (const { field, name, type: attributeType } of keyFieldsOf(table)) {
    const text = key?.[field];
    const problems: string[] = [];
    if (text) typedKeyValue(attributeType, text, problems, name);
    // The key of a new item may also stand in its JSON.
    else if (type !== 'put' && isMissed[field]) problems.push('Required');
    if (type === 'update' && updateExpressions.some(({ path }) => path === name)) {
      problems.push(`Cannot update ${field === 'partitionKey' ? 'partition' : 'sort'} key`);
    }
    for (const problem of problems) errors.key?.[field]?.addError(problem);
  }
  const { problem } = type === 'put' ? readItem(form.item) : {};
  if (problem) errors.item?.addError(problem);
  return errors;
}
