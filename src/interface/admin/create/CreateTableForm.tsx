import Code from 'lucide-react/icons/code';
import { useRef } from 'react';
import { parseTablePath } from '../../../shared/text/tablePath';
import { InfrastructureCodeModal } from '../../codegen';
import { openDialog } from '../../state/dialogs';
import { type TabRecord, TabsContext, type TabsState } from '../../state/tabs';
import { Button, Callout, CodeEditor, Spinner } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { newRequestId } from '../../utils/newRequestId';
import { useDraft } from '../../utils/useDraft';
import { ImportSection } from './import/ImportSection';
import { useImportSource } from './import/useImportSource';
import { CapacitySection } from './sections/CapacitySection';
import { IndexesSection } from './sections/IndexesSection';
import { KeySection } from './sections/KeySection';
import { TableSection } from './sections/TableSection';
import { TagsSection } from './sections/TagsSection';
import { buildCreateTableParams } from './table/buildCreateTableParams';
import { type NewTableInitialData, newTableFrom } from './table/NewTable';
import { type Submission, useSubmission } from './useSubmission';

export interface CreateTableFormProps {
  tab: TabRecord;
  initialData?: NewTableInitialData;
  /** Has DynamoDB fill the new table from objects in S3. */
  isImport?: boolean;
}

/** Where the tab has its table, or the profile its first ones. */
function usualRegion({ profiles }: TabsState, { tablePath, profileName }: TabRecord): string | undefined {
  const { regions = [] } = profiles.find(({ name }) => name === profileName) ?? {};
  return parseTablePath(tablePath).region || regions.find(({ tables }) => tables.length > 0)?.name;
}

const NO_DATA: NewTableInitialData = {};

/** Creates a table in the profile of the tab. What was typed stays until the table is created. */
export function CreateTableForm({ tab, initialData = NO_DATA, isImport = false }: CreateTableFormProps) {
  const draftId = `${tab.key} ${isImport ? 'import' : 'create'}`;
  const region = useStoreSelector(TabsContext, state => usualRegion(state, tab));
  const [table, setTable, forgetTable] = useDraft(draftId, () => newTableFrom(initialData, region), initialData);
  const importSource = useImportSource({ profile: tab.profileName, region: table.region }, `${draftId} source`);
  const { submission, create, createFromS3 } = useSubmission(tab, table.region, () => {
    forgetTable();
    importSource.forget();
  });
  const params = buildCreateTableParams(table);
  const importId = useImportId(table, importSource.source);
  const isSubmitting = submission.status !== 'idle';
  const section = { table, onChange: setTable };

  const submit = () =>
    isImport ? createFromS3(params, { requestId: importId(), prepare: importSource.prepare }) : create(params);

  return (
    <div className="flex min-h-0 flex-1">
      <div className="flex min-w-0 flex-1 flex-col gap-4 overflow-auto p-4 text-soft *:shrink-0">
        {isImport && <ImportSection {...importSource} isSubmitting={isSubmitting} />}
        <TableSection {...section} />
        <KeySection {...section} />
        <IndexesSection {...section} />
        <CapacitySection {...section} />
        {!isImport && <TagsSection {...section} />}
        {submission.error && (
          <div ref={bringIntoView}>
            <Callout tone="danger" icon role="alert">
              {submission.error}
            </Callout>
          </div>
        )}
        {isSubmitting ? (
          <Spinner label={STATUS_TEXTS[submission.status]} className="my-2" />
        ) : (
          <Button
            ref={submission.error ? takeLostFocus : null}
            variant="accent"
            size="md"
            fullWidth
            onClick={() => void submit()}
          >
            {isImport ? 'Create Table and Import data from S3' : 'Create Table'}
          </Button>
        )}
        <Button
          fullWidth
          icon={Code}
          className="h-auto min-h-8 whitespace-normal py-1"
          onClick={() => openDialog(control => <InfrastructureCodeModal {...control} params={params} />)}
        >
          Generate infrastructure code (CDK / CloudFormation / Terraform)
        </Button>
      </div>
      <section aria-label="CreateTable parameters" className="min-w-0 flex-1 border-line border-l">
        <CodeEditor
          language="json"
          aria-label="CreateTable parameters"
          value={JSON.stringify(params, null, 2)}
          options={{ readOnly: true, lineNumbers: 'off', folding: false }}
        />
      </section>
    </div>
  );
}

/** The message comes where the button was, and may lie below the edge of the window. */
const bringIntoView = (notice: HTMLElement | null) => notice?.scrollIntoView?.({ block: 'nearest' });

/** The button that was pressed is gone. The focus went with it, unless the user has put it into a field since. */
function takeLostFocus(button: HTMLElement | null): void {
  if (document.activeElement === document.body) button?.focus();
}

const STATUS_TEXTS: Record<Submission['status'], string> = {
  idle: '',
  creating: 'Creating...',
  waiting: 'Waiting to be active...',
};

/**
 * Gives the id for the next request to import. It stays the same until something is changed: AWS starts no second import
 * for a request that it has seen before.
 */
function useImportId(...values: readonly object[]): () => string {
  const last = useRef<{ id: string; values: readonly object[] }>(undefined);
  return () => {
    const isKnown = last.current?.values.every((value, index) => value === values[index]);
    if (!isKnown) last.current = { id: newRequestId('managed-import'), values };
    return last.current!.id;
  };
}
