/*
 * Shows the JSON editor for the actions of a transaction, with their count and the first thing to
 * put right. It keeps and checks nothing itself: the text and its check come in as props, and each
 * edit goes out through `onChange`.
 */
import { MAX_TRANSACTION_ACTIONS, type TransactionType } from '../../../../shared/text/transactItems';
import { CodeEditor, HelperText, PanelFrame } from '../../../ui';
import type { TransactionCheck } from '../transactions/validateTransaction';
import { jsonEditorOptions } from './jsonEditorOptions';

/**
 * Completes the sentence "Enter a JSON array of … actions".
 */
const ACTION_NAMES: Record<TransactionType, string> = {
  transactWrite: 'Put, Update, Delete, or ConditionCheck',
  transactGet: 'Get',
};

export interface TransactionPanelProps {
  type: TransactionType;
  /**
   * The text as typed, which need not be valid JSON.
   */
  text: string;
  /**
   * Without an error the status reads "ready"; an emptied editor gives "0 / 100 actions: Invalid
   * JSON: …".
   */
  check: TransactionCheck;
  onChange: (text: string) => void;
}

/** The actions of a transaction as JSON, with what is wrong with them. */
export function TransactionPanel({ type, text, check: { count, error }, onChange }: TransactionPanelProps) {
  return (
    <div className="flex flex-col gap-2">
      <p>Enter a JSON array of {ACTION_NAMES[type]} actions. Sorvanta adds the selected table name to every action.</p>
      <HelperText>
        This focused builder supports the selected table only. DynamoDB permits 1–100 distinct-item actions per
        transaction; aggregate transaction size is limited to 4 MB and each item to 400 KB.
      </HelperText>
      <p role="status" className={error ? 'text-bad' : 'text-good'}>
        {count} / {MAX_TRANSACTION_ACTIONS} actions: {error ?? 'ready'}
      </p>
      <PanelFrame className="h-[calc(100vh-285px)] min-h-72">
        <CodeEditor
          key={type}
          aria-label="Transaction actions"
          language="json"
          value={text}
          onChange={onChange}
          options={jsonEditorOptions}
        />
      </PanelFrame>
    </div>
  );
}
