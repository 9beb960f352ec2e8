/*
 * Lays out the operation screen: the input, the Run button, the problems and the last result on
 * the left, the generated code on the right. The outer component waits for a schema and works out
 * a `place`, under which the inner one keeps its input and its result. `useOperation` turns the
 * input into code, problems and a `send` function, which `useOperationRun` calls when the user
 * clicks Run.
 */
import Play from 'lucide-react/icons/play';
import { memo } from 'react';
import type { TabRecord } from '../../../state/tabs';
import {
  Button,
  Callout,
  CodeEditor,
  EmptyState,
  firstClick,
  HelperText,
  NativeSelect,
  SegmentedControl,
} from '../../../ui';
import type { OperationLanguage } from '../programs/renderOperationCode';
import type { OperationTable } from '../request/OperationFormData';
import { OperationForm } from './form/OperationForm';
import { OPERATION_TYPES } from './operationChoices';
import { ResultBlock } from './ResultBlock';
import { TransactionPanel } from './TransactionPanel';
import { useOperation } from './useOperation';
import { useOperationRun } from './useOperationRun';

/**
 * Python is offered but disabled while a transaction is shown.
 */
const CODE_LANGUAGES: { value: OperationLanguage; label: string }[] = [
  { value: 'javascript', label: 'JavaScript' },
  { value: 'python', label: 'Python (boto3)' },
];

/** Builds a write or a transaction on the tab's table, shows it as code and runs it. */
export function OperationBuilder({ tab: { key, tablePath, schema } }: { tab: TabRecord }) {
  if (!schema) return <EmptyState className="m-auto" title="Please select table first." />;
  // Key names are part of the place, so a table made anew with other keys starts with an empty
  // form.
  const keyNames = schema.KeySchema.map(({ AttributeName }) => AttributeName);
  // What was typed for one table means nothing for another.
  const place = [key, tablePath, ...keyNames].join();
  // As React key, the place mounts a new component for another table; as prop, it lets the hooks
  // find the earlier input again. Tab `t1` with the keys pk and sk gives
  // `t1,dev#eu-west-1#Notes,pk,sk`.
  return <TableOperationBuilder key={place} place={place} tablePath={tablePath} table={schema} />;
}

interface TableOperationBuilderProps {
  /** Where it is filled in. */
  place: string;
  /**
   * Profile, region and table name, joined as in `dev#eu-west-1#Notes`.
   */
  tablePath: string;
  /**
   * `memo` compares it by reference: a new but equal object would draw everything again.
   */
  table: OperationTable;
}

// Behind the items, it is not drawn again with every page of them.
const TableOperationBuilder = memo(function TableOperationBuilder({
  place,
  tablePath,
  table,
}: TableOperationBuilderProps) {
  // `send` is missing as long as the operation can't be run, which disables the button. `single`
  // and `transaction` hold the props of their panels, and a panel is drawn only when its props are
  // there.
  const { operation, input, single, transaction, problems, subject, send, ...builder } = useOperation(
    place,
    tablePath,
    table,
  );
  // `result.input` is compared with `input` by reference to tell whether the result is outdated,
  // so a change of the form has to make a new object.
  const { isRunning, result, run, clearResult } = useOperationRun(place, tablePath);
  return (
    <div className="flex min-h-0 flex-1">
      <div className="flex min-w-0 flex-1 flex-col gap-4 overflow-y-auto p-4 text-soft *:shrink-0">
        <NativeSelect
          aria-label="Operation type"
          options={OPERATION_TYPES}
          value={operation}
          onChange={builder.chooseOperation}
        />
        {transaction && <TransactionPanel {...transaction} />}
        {single && <OperationForm {...single} />}
        <div className="flex items-center gap-3">
          <Button
            variant="accent"
            icon={Play}
            isDisabled={!send}
            isLoading={isRunning}
            onClick={firstClick(() => send && void run({ input, subject, isWrite: operation !== 'transactGet', send }))}
          >
            {isRunning ? 'Running…' : 'Run'}
          </Button>
          <p>
            <strong>Warning!</strong> This is not a dry run. Operation is going to be performed on your table data.
          </p>
        </div>
        {problems.length > 0 && (
          <Callout tone="danger" icon role="alert">
            {problems.join(' ')}
          </Callout>
        )}
        {result && <ResultBlock result={result} isOutdated={result.input !== input} onClear={clearResult} />}
      </div>
      <div className="flex min-w-0 flex-1 flex-col border-line border-l">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-1 border-line border-b px-4 py-2">
          Code:
          <SegmentedControl
            aria-label="Code language"
            size="xs"
            options={CODE_LANGUAGES.map(choice => ({
              ...choice,
              isDisabled: transaction !== undefined && choice.value === 'python',
            }))}
            value={builder.language}
            onChange={builder.setLanguage}
          />
          {transaction && <HelperText>Transactions are generated in JavaScript only.</HelperText>}
        </div>
        <div className="min-h-0 flex-1">
          <CodeEditor
            aria-label="Generated code"
            language={builder.language}
            value={builder.code}
            // The dash of "1–100" is meant.
            options={{ readOnly: true, unicodeHighlight: { ambiguousCharacters: false } }}
          />
        </div>
      </div>
    </div>
  );
});
