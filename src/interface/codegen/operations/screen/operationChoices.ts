/*
 * Holds the choice between operations and the rules for one form that serves all three single
 * writes. When the user switches, the form is carried over, with its return values fitted to the
 * new operation and a template put into a blank item. The same template is what the form is later
 * compared with, to tell an untouched item from one the user has edited.
 */
import type { TransactionType } from '../../../../shared/text/transactItems';
import { returnValuesFor } from '../request/buildOperationParams';
import type { OperationFormData, OperationTable, OperationType } from '../request/OperationFormData';

export type Operation = OperationType | TransactionType;

/** The first is chosen first. */
export const OPERATION_TYPES: { value: Operation; label: string }[] = [
  { value: 'update', label: 'Update Operation' },
  { value: 'delete', label: 'Delete Operation' },
  { value: 'put', label: 'Put Operation' },
  { value: 'transactWrite', label: 'Write Transaction' },
  { value: 'transactGet', label: 'Get Transaction' },
];

export const OPERATION_FORM_INITIAL_STATE: OperationFormData = {
  key: { partitionKey: '' },
  updateExpressions: [],
  conditionExpressions: [],
  returnValues: 'ALL_NEW',
  returnValuesOnConditionCheckFailure: 'ALL_OLD',
  returnConsumedCapacity: 'NONE',
};

export function isTransaction(operation: Operation): operation is TransactionType {
  return operation === 'transactWrite' || operation === 'transactGet';
}

/** The same form for another operation: nothing that the user typed is lost. */
export function carryForm(form: OperationFormData, operation: Operation, table: OperationTable): OperationFormData {
  if (isTransaction(operation)) return form;
  // Spreading false adds nothing, so only a put with a missing or blank item gets the template.
  // The template then stays in the form after a switch to another operation.
  return {
    ...form,
    returnValues: returnValuesFor(operation, form.returnValues),
    ...(operation === 'put' && !form.item?.trim() && { item: itemTemplate(table) }),
  };
}

/** Whether the user has filled in anything. Until then nothing that is missing is a mistake. */
export function isFormBegun(form: OperationFormData, table: OperationTable): boolean {
  const { key, item, updateExpressions = [], conditionExpressions = [] } = form;
  // The texts are compared exactly: one added space, or an item that was emptied, counts as a
  // change, while the bare template does not.
  const isItemChanged = item !== undefined && item !== itemTemplate(table);
  // A clause is an object and so truthy even when blank: adding an empty one already begins the
  // form.
  return Boolean(key?.partitionKey || key?.sortKey || isItemChanged || updateExpressions[0] || conditionExpressions[0]);
}

function itemTemplate({ KeySchema }: OperationTable): string {
  // For the keys pk and sk the text holds "pk": "", "sk": "" and "attribute": "value".
  // Numeric-looking names would be moved to the front by the language.
  const keys = KeySchema.map(({ AttributeName }) => [AttributeName, '']);
  return JSON.stringify(Object.fromEntries([...keys, ['attribute', 'value']]), null, 2);
}
