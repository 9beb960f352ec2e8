/*
 * Shows the S3 imports and exports of a tab's profile, with the scheduled local exports below
 * them. One hook fetches the jobs of the profile region by region, and the page flattens them into
 * one list of imports and one of exports, each drawn as a grid. Regions that could not be listed
 * end up in a single callout and also keep the blocks from claiming that there is nothing. The
 * first cell of an import opens its details, while that of an export leads to the table it came
 * from. Both dialogs can trigger a new fetch when the user is done with them.
 */
import Plus from 'lucide-react/icons/plus';
import RefreshCw from 'lucide-react/icons/refresh-cw';
import { type ReactNode, useCallback, useContext, useMemo } from 'react';
import type { ExportDescription, ImportSummary } from '../../../shared/protocol/transfer';
import { tablePathOf } from '../../../shared/text/tablePath';
import { openDialog } from '../../state/dialogs';
import { type RegionRecord, type TabRecord, TabsContext } from '../../state/tabs';
import { Button, Callout, EmptyState, Heading, IconButton, Spinner } from '../../ui';
import { ScheduledExportsSection } from '../schedule/ScheduledExportsSection';
import { ExportToS3Modal } from './ExportToS3Modal';
import { ImportDetailsModal } from './ImportDetailsModal';
import { JobGrid } from './JobGrid';
import { haveAllFailed, jobMessages } from './jobMessages';
import { useImportsExports } from './useImportsExports';

/**
 * The order is the order of the columns. The first one carries the link, so ImportArn has to stay
 * in front: linkToDetails needs it.
 */
const IMPORT_COLUMNS = [
  'ImportArn',
  'ImportStatus',
  'TableArn',
  'StartTime',
  'EndTime',
  'CloudWatchLogGroupArn',
] as const satisfies (keyof ImportSummary)[];

/**
 * TableArn comes first because the link of an export leads to its table and not to the export
 * itself.
 */
const EXPORT_COLUMNS = [
  'TableArn',
  'ExportStatus',
  'ItemCount',
  'BilledSizeBytes',
  'StartTime',
  'EndTime',
  'ExportArn',
  'S3Bucket',
  'S3Prefix',
  'ExportFormat',
  'FailureMessage',
] as const satisfies (keyof ExportDescription)[];

export interface ImportsExportsPageProps {
  /**
   * Its profileName decides what is asked for, and which profile a new export uses.
   */
  tab: TabRecord;
  /** Of the tab's profile. */
  regions: RegionRecord[];
}

/** What has been moved between S3 and the tables of the tab's profile, and what is exported again and again. */
export function ImportsExportsPage({ tab, regions }: ImportsExportsPageProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  const { result, isLoading, refresh } = useImportsExports(tab.profileName);
  // A refresh hides the failures of the previous answer at once, although its jobs stay in view
  // until the new answer is there.
  const messages = result && !isLoading ? jobMessages(result) : [];
  // Memoized because JobGrid measures its columns again whenever the list is a new array. A region
  // without jobs simply adds nothing.
  const imports = useMemo(() => result?.regions.flatMap(region => region.imports.ImportSummaryList) ?? [], [result]);
  const exports = useMemo(() => result?.regions.flatMap(region => region.exports) ?? [], [result]);
  // The tab may show another profile by the time that somebody follows a link.
  const profileName = result?.path ?? '';

  // Gives a job its link, or undefined when there is no ARN to ask about, in which case JobGrid
  // draws plain text.
  const linkToDetails = useCallback(
    ({ ImportArn: importArn, ImportStatus }: ImportSummary) => {
      if (!importArn) return undefined;
      return () =>
        openDialog(({ isVisible, onClose }) => {
          // The dialog may have seen the end of an import that still runs in the list.
          const close = () => {
            onClose();
            // ImportStatus is the status in the list at the time of the click. An import that had
            // already ended there cannot change, so closing its details costs no new request.
            if (ImportStatus === 'IN_PROGRESS') refresh();
          };
          return (
            <ImportDetailsModal isVisible={isVisible} onClose={close} importArn={importArn} profile={profileName} />
          );
        });
    },
    [profileName, refresh],
  );
  // Takes the region and the table name out of the ARN and builds the key of the table from them,
  // together with the profile of the answer.
  const linkToTable = useCallback(
    ({ TableArn }: ExportDescription) => {
      // For arn:aws:dynamodb:eu-west-1:1:table/orders this gives eu-west-1 and orders. The name
      // ends at the next slash or colon, so anything that follows it in a longer ARN is left out.
      // A missing or different ARN matches nothing, both names stay undefined and the cell gets no
      // link.
      const [, region, tableName] = /^[^:]*:[^:]*:[^:]*:([^:]+):[^:]*:[^/:]*\/([^/:]+)/.exec(TableArn ?? '') ?? [];
      if (!region || !tableName) return undefined;
      return () => {
        // Both actions are needed: one brings the data section of the current tab to the front,
        // the other picks the table within it.
        dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'DATA' });
        dispatch({ type: 'CHANGE_ACTIVE_TABLE_KEY', tableKey: tablePathOf({ profileName, region, tableName }) });
      };
    },
    [dispatch, profileName],
  );
  // Offers the tables that the tab knows, not those in the list of exports, so a table that was
  // never exported can be chosen too.
  const startExport = () => {
    // Region and name are joined into one text, such as "eu-west-1 - orders", which keeps tables
    // of the same name in two regions apart.
    const tables = regions.flatMap(({ name, tables }) => tables.map(({ tableName }) => `${name} - ${tableName}`));
    openDialog(control => (
      <ExportToS3Modal {...control} tables={tables} profileName={tab.profileName} onLeft={refresh} />
    ));
  };
  // Nobody knows whether there is nothing in a region that could not be listed.
  const block = { isLoading, isComplete: messages.length === 0, onRefresh: refresh };

  return (
    <div className="flex flex-col gap-6 p-4 text-soft *:shrink-0">
      {result && messages.length > 0 && (
        <Callout tone="danger" icon role="alert">
          {haveAllFailed(result) ? 'Imports and exports could not be loaded: ' : 'Some Regions could not be listed: '}
          {messages.join(' ')}
        </Callout>
      )}
      <JobsBlock
        {...block}
        title="Imports from S3"
        emptyText="You haven't imported from S3 anything yet"
        isEmpty={imports.length === 0}
        action="New Import from S3"
        onAction={() => dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'IMPORT_TABLE' })}
      >
        <JobGrid label="Imports from S3" jobs={imports} columns={IMPORT_COLUMNS} linkOf={linkToDetails} />
      </JobsBlock>
      <JobsBlock
        {...block}
        title="Exports to S3"
        emptyText="You haven't exported anything from S3 yet"
        isEmpty={exports.length === 0}
        action="New Export to S3"
        onAction={startExport}
      >
        <JobGrid label="Exports to S3" jobs={exports} columns={EXPORT_COLUMNS} linkOf={linkToTable} />
      </JobsBlock>
      <hr className="border-line" />
      <ScheduledExportsSection />
    </div>
  );
}

/**
 * What the blocks for imports and exports have in common; the page passes isLoading, isComplete
 * and onRefresh alike to both.
 */
interface JobsBlockProps {
  title: string;
  isLoading: boolean;
  /** All jobs are known. */
  isComplete: boolean;
  onRefresh: () => void;
  /**
   * Says only that no job is known. Whether there really is none depends on isComplete as well.
   */
  isEmpty: boolean;
  emptyText: string;
  action: string;
  onAction: () => void;
  /** The jobs. They stay in view while newer ones are on their way. */
  children: ReactNode;
}

/**
 * With jobs, the block shows them even during a refresh. Without jobs it shows an empty space
 * while loading, emptyText once all regions have answered, and nothing at all if some region
 * failed, since the callout above tells about that.
 */
function JobsBlock(props: JobsBlockProps) {
  const { title, isLoading, isComplete, onRefresh, isEmpty, emptyText, action, onAction, children } = props;
  return (
    <section aria-label={title} className="flex flex-col gap-3">
      <header className="flex items-center gap-2">
        <Heading>{title}</Heading>
        <IconButton
          icon={RefreshCw}
          label="Refresh imports and exports"
          tooltip="Refresh"
          size="xs"
          onClick={onRefresh}
        />
        {isLoading && <Spinner label="Loading..." />}
        <Button icon={Plus} className="ml-auto" onClick={onAction}>
          {action}
        </Button>
      </header>
      {!isEmpty && children}
      {/* What is below keeps its place when the answer comes. */}
      {isEmpty && (isLoading || isComplete) && (
        <div className="min-h-12">{!isLoading && <EmptyState size="sm" title={emptyText} />}</div>
      )}
    </section>
  );
}
