/*
 * Joins what the user filled in with the code and the request made from it. The choice of
 * operation, the language, the form and the transaction texts are kept by place, and everything
 * else is worked out anew at each render. A transaction is checked as text and a single write is
 * built from the form; either way the same intermediate result feeds both the code shown and the
 * sending, so the two agree.
 */
import type { ExecuteReply } from '../../../../shared/protocol/tableTools';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { endpointOfProfile, TabsContext } from '../../../state/tabs';
import { useStoreSelector } from '../../../utils/createReducerContext';
import { type OperationLanguage, renderOperationCode } from '../programs/renderOperationCode';
import { buildOperationParams } from '../request/buildOperationParams';
import type { OperationTable } from '../request/OperationFormData';
import { renderTransactionCode } from '../transactions/renderTransactionCode';
import { transactionTemplate } from '../transactions/transactionTemplate';
import { validateTransaction } from '../transactions/validateTransaction';
import type { OperationFormProps } from './form/OperationForm';
import {
  carryForm,
  isFormBegun,
  isTransaction,
  OPERATION_FORM_INITIAL_STATE,
  type Operation,
} from './operationChoices';
import type { TransactionPanelProps } from './TransactionPanel';
import { useKeptState } from './useKeptState';

export interface OperationState {
  operation: Operation;
  /**
   * Also carries the form over to the new operation, so it must be used instead of setting the
   * operation alone.
   */
  chooseOperation: (operation: Operation) => void;
  language: OperationLanguage;
  setLanguage: (language: OperationLanguage) => void;
  /**
   * For a transaction with an error this is a comment that tells the error, not a program.
   */
  code: string;
  /** All that was filled in, to tell whose result there is. */
  input: string;
  /** What a notice calls it. */
  subject: 'Operation' | 'Transaction';
  /** Absent as long as there is something wrong. */
  send?: (() => Promise<ExecuteReply>) | undefined;
  /** What is wrong with a single write that the user has begun to fill in. */
  problems: readonly string[];
  /** One of the two is there, for the part of the screen that edits it. */
  single?: OperationFormProps;
  transaction?: TransactionPanelProps;
}

/** What the user builds in a place, as code and as a request that can be sent. */
export function useOperation(place: string, tablePath: string, table: OperationTable): OperationState {
  // The four states share one map of stores, so the word before the place keeps them apart. An
  // initial value is made only when the place has no store yet; a later change of table under the
  // same place does not renew it.
  const [operation, setOperation] = useKeptState<Operation>(`operation ${place}`, () => 'update');
  const [language, setLanguage] = useKeptState<OperationLanguage>(`language ${place}`, () => 'javascript');
  const [form, setForm] = useKeptState(`form ${place}`, () => OPERATION_FORM_INITIAL_STATE);
  // Each transaction type has a text of its own, so switching between them loses neither.
  const [texts, setTexts] = useKeptState(`texts ${place}`, () => ({
    transactWrite: transactionTemplate(table, 'transactWrite'),
    transactGet: transactionTemplate(table, 'transactGet'),
  }));
  const { profileName, region } = parseTablePath(tablePath);
  const endpoint = useStoreSelector(TabsContext, tabs => endpointOfProfile(tabs, profileName));
  const target = { profileName, region, endpoint };
  const { channelClient } = platform;

  function chooseOperation(chosen: Operation): void {
    setOperation(chosen);
    // The chosen operation is passed on, because `operation` still holds the earlier one during
    // this render.
    setForm(carryForm(form, chosen, table));
  }

  // The language is left out because the branches differ: a transaction is shown as JavaScript,
  // while the user's choice stays in its store for the next single write.
  const common = { operation, chooseOperation, setLanguage };
  if (isTransaction(operation)) {
    const keyNames = table.KeySchema.map(({ AttributeName }) => AttributeName);
    const text = texts[operation];
    const check = validateTransaction(text, operation, table.TableName, keyNames);
    // Undefined when the check found an error; the && below then leaves send undefined too.
    const { preparedItems } = check;
    return {
      ...common,
      input: JSON.stringify([operation, text]),
      transaction: {
        type: operation,
        text,
        check,
        // Works on the latest texts, not those of this render, so an edit to one type cannot bring
        // back an older text of the other.
        onChange: (changed: string) => setTexts(earlier => ({ ...earlier, [operation]: changed })),
      },
      language: 'javascript',
      problems: [],
      code: renderTransactionCode(operation, check, keyNames, target),
      subject: 'Transaction',
      send:
        preparedItems &&
        (() =>
          channelClient.invoke('EXECUTE_TRANSACTION', {
            tablePath,
            transactionType: operation,
            transactItems: preparedItems,
          })),
    };
  }
  // An untouched form shows no problems, but sending looks at the full list, so it can be blocked
  // while nothing is reported yet.
  const built = buildOperationParams(form, table, operation);
  return {
    ...common,
    input: JSON.stringify([operation, form]),
    single: { type: operation, table, form, onChange: setForm },
    problems: isFormBegun(form, table) ? built.problems : [],
    language,
    code: renderOperationCode(language, built, operation, target),
    subject: 'Operation',
    send:
      built.problems.length > 0
        ? undefined
        : () =>
            channelClient.invoke('EXECUTE_OPERATION', {
              // The backend reads JavaScript, whatever the user looks at.
              code: renderOperationCode('javascript', built, operation, target),
              profileName,
              region,
              tablePath,
              operationType: operation,
            }),
  };
}
