/*
 * Turns a table from one of three sources into infrastructure code and shows it in the shared code
 * dialog. Parameters or a description that are handed in are used directly; otherwise the table is
 * loaded by its path. From there each render goes the same way: the table and the settings give a
 * model, the model gives the code, and a failure on the way becomes the error of the dialog. The
 * only state kept here is what the user has changed.
 */
import { useState } from 'react';
import { parseTablePath } from '../../../../shared/text/tablePath';
import { safeErrorMessage } from '../../../platform/safeErrors';
import type { DialogControl } from '../../../state/dialogs';
import { HelperText } from '../../../ui';
import { CodeDialog } from '../../dialog/CodeDialog';
import type { InfraTableModel } from '../model/InfraTableModel';
import {
  type DescribedTable,
  type PlannedTable,
  recoveryOf,
  tableModelFromCreateParams,
  tableModelFromDescription,
} from '../model/tableModel';
import { INFRASTRUCTURE_TARGETS, renderInfrastructureCode } from '../renderInfrastructureCode';
import { InfrastructureChoices, type InfrastructureSettings } from './InfrastructureChoices';
import { infrastructureFileName } from './infrastructureFileName';
import { useTableDescription } from './useTableDescription';

/** The first source that is given holds. */
export interface InfrastructureCodeModalProps extends DialogControl {
  /** A table that is still to be created. */
  params?: PlannedTable | undefined;
  /**
   * A description that the caller already has, which spares the request.
   */
  schema?: DescribedTable | undefined;
  /** A table that the dialog asks the backend about. */
  tablePath?: string | undefined;
}

/**
 * The start values, under whatever the table reports and the user chooses.
 */
const DEFAULTS: InfrastructureSettings = {
  target: 'cdk-ts',
  removalPolicy: 'RETAIN',
  comments: true,
  pointInTimeRecovery: false,
};

/** Shows a table as the code that creates it anew. */
export function InfrastructureCodeModal(props: InfrastructureCodeModalProps) {
  const { isVisible, onClose, params, schema, tablePath = '' } = props;
  // An empty path keeps the hook from asking. The hook itself must still be called on every
  // render, as React demands.
  const loaded = useTableDescription(params || schema ? '' : tablePath, isVisible);
  const table = schema ?? loaded.table;
  const [changes, setChanges] = useState<Partial<InfrastructureSettings>>({});
  // Later members win. A table with recovery switched on starts with true in place of the default
  // false; once the user unticks it, the changes hold false and that stays. Since the changes are
  // kept apart, a description that arrives late can still set the value, as long as the user has
  // not.
  const settings = { ...DEFAULTS, pointInTimeRecovery: (table && recoveryOf(table)) ?? false, ...changes };
  const { target, pointInTimeRecovery } = settings;

  // Recovery is part of the model, whereas target, removal policy and comments matter only to the
  // rendering. While the table is loading there is no model.
  const model = params
    ? tableModelFromCreateParams(params, { pointInTimeRecovery })
    : table && tableModelFromDescription(table, { pointInTimeRecovery });
  const { code, failure } = renderCode(model, settings);
  // A failed load comes first; it leaves no model, so there is no failure of the rendering to
  // hide.
  const error = loaded.error ?? failure;
  // The path gives the name until the answer is there, so the title is right from the start. An
  // empty TableName in the parameters is kept, and the title then goes without a name.
  const name = (params ?? table)?.TableName ?? parseTablePath(tablePath).tableName;

  return (
    <CodeDialog
      isVisible={isVisible}
      onClose={onClose}
      title={name ? `Infrastructure code: ${name}` : 'Infrastructure code'}
      choices={
        <>
          <InfrastructureChoices
            settings={settings}
            onChange={change => setChanges(earlier => ({ ...earlier, ...change }))}
          />
          {model && <HelperText>{summaryOf(model)}</HelperText>}
        </>
      }
      errorTitle="Infrastructure code generation failed:"
      error={error}
      codeLabel="Infrastructure code"
      language={INFRASTRUCTURE_TARGETS.find(({ id }) => id === target)?.language}
      code={code}
      shownText={loaded.isLoading ? `// Loading the description of ${name}...` : code}
      fileName={infrastructureFileName(target, name)}
    />
  );
}

/**
 * Without a model the code is empty and there is no failure, so the footer says "yet" instead of
 * an error. An exception of the renderer is turned into text here, since thrown during a render it
 * would take down the dialog.
 */
function renderCode(model: InfraTableModel | undefined, { target, removalPolicy, comments }: InfrastructureSettings) {
  if (!model) return { code: '' };
  try {
    return { code: renderInfrastructureCode(model, target, { removalPolicy, comments }) };
  } catch (failure) {
    return { code: '', failure: safeErrorMessage(failure) };
  }
}

/**
 * Builds one sentence from the facts that apply, for example: On-demand table with 0 GSI(s) and 0
 * LSI(s), TTL on "until".
 */
function summaryOf(model: InfraTableModel): string {
  const { billingMode, globalSecondaryIndexes, localSecondaryIndexes, ttlAttribute, streamViewType, tags } = model;
  const facts = [
    `${billingMode === 'PROVISIONED' ? 'Provisioned' : 'On-demand'} table with ${globalSecondaryIndexes.length} GSI(s) and ${localSecondaryIndexes.length} LSI(s)`,
    ...(ttlAttribute ? [`TTL on "${ttlAttribute}"`] : []),
    ...(streamViewType ? [`stream ${streamViewType}`] : []),
  ];
  // Begins with a space because it follows the full stop of the facts.
  const advice =
    tags.length > 0 ? '' : ' Tags are not part of DescribeTable; add them to the generated code if needed.';
  return `${facts.join(', ')}.${advice}`;
}
