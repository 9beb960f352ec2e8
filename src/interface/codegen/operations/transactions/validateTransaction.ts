import {
  type TransactAction,
  type TransactionType,
  validateTransactItems,
} from '../../../../shared/text/transactItems';
import { parseLosslessJson } from '../../../../shared/values';

export interface TransactionCheck {
  /** 0 when the text is no list. */
  count: number;
  /** Why the transaction cannot be sent. */
  error?: string | undefined;
  /** The actions as they are sent; absent when there is an error. */
  preparedItems?: TransactAction[] | undefined;
}

/** Reads the actions that the user typed. The backend checks them again in the same way. */
export function validateTransaction(
  text: string,
  type: TransactionType,
  tableName: string,
  keyNames: readonly string[],
): TransactionCheck {
  let actions: unknown;
  try {
    actions = parseLosslessJson(text);
  } catch (failure) {
    return { count: 0, error: `Invalid JSON: ${(failure as Error).message}` };
  }
  const count = Array.isArray(actions) ? actions.length : 0;
  try {
    return { count, preparedItems: validateTransactItems(type, actions, tableName, keyNames) };
  } catch (failure) {
    return { count, error: (failure as Error).message };
  }
}
