/*
 * Draws the dialog for a table's settings and decides when it may save or close. useTableSettings
 * supplies the status and, once loaded, the snapshot and the draft. Each render plans the updates
 * from those two, and the plan's operations and confirmations decide whether saving is open. Body
 * and footer follow the same state: a failure, a wait or the settings page. Saving passes the
 * given confirmations on, and a running save does not keep the dialog from closing.
 */
import { useState } from 'react';
import type {
  ControlPlaneError,
  TableSettingsDraft,
  TableSettingsSnapshot,
} from '../../../shared/protocol/tableSettings';
import { busyResourceOf } from '../../../shared/tableSettings/busyResource';
import { countOf } from '../../../shared/text/countOf';
import { TabsContext } from '../../state/tabs';
import { Button, DiscardQuestion, EmptyState, ModalBase, ModalFooter, Spinner } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import type { Preview } from './dialog/ReviewSection';
import { SettingsFailure } from './dialog/SettingsFailure';
import { SettingsPage } from './dialog/SettingsPage';
import { useConfirmations } from './dialog/useConfirmations';
import { type TableSettingsModalState, useTableSettings } from './dialog/useTableSettings';
import { planTableSettingsUpdate } from './draft/planTableSettingsUpdate';

export interface TableSettingsModalProps {
  isVisible: boolean;
  tablePath: string;
  /** The tab that shows the table. */
  tabKey: string;
  canAuthenticateWithSso: boolean;
  onClose: () => void;
  /** The index that a query uses at the moment; that of the tab's last query unless given. */
  activeIndexName?: string;
}

/** Shows and changes everything that DynamoDB lets one set on a table as a whole. */
export function TableSettingsModal(props: TableSettingsModalProps) {
  const { isVisible, tablePath, tabKey, canAuthenticateWithSso, onClose } = props;
  const { state, load, edit, save, authenticate, leave } = useTableSettings({ isVisible, tablePath, tabKey });
  const lastIndexName = useStoreSelector(
    TabsContext,
    ({ tabs }) => tabs.find(({ key }) => key === tabKey)?.lastParamsUsed?.params?.IndexName,
  );
  // Only states with a snapshot can show the page. For the others the plan is empty, which also
  // keeps saving closed.
  const settings = 'snapshot' in state ? state : undefined;
  const preview = settings ? previewOf(settings.snapshot, settings.draft) : NOTHING_PLANNED;
  // Gets the confirmations of the current plan, so ticks given for an earlier plan do not count
  // for a changed one.
  const given = useConfirmations(preview.confirmations);
  // Reported by the page while a new index is typed but not added. Such an index is not in the
  // draft yet, so the plan cannot show it and a save would leave it out.
  const [isFillingIndex, setFillingIndex] = useState(false);
  const [isAsking, setAsking] = useState(false);

  const isSaving = state.status === 'saving';
  const isBusy = isSaving || state.status === 'loading';
  // Unknown settings count as busy. A busy resource in the snapshot makes the page read-only and
  // closes saving.
  const isTableBusy = !settings || busyResourceOf(settings.snapshot) !== undefined;
  // All conditions must hold: with two operations planned and one confirmation missing,
  // `given.missing` is 1 and saving stays closed.
  const canSave = preview.operations.length > 0 && !isTableBusy && !isBusy && given.missing === 0 && !isFillingIndex;
  // Checks `canSave` again because the dialog's submit also comes here, past the disabled button.
  const saveAll = () => canSave && save(given.confirmed());

  // Takes down the question too, so that it does not stand open when the dialog is shown again.
  function close(): void {
    setAsking(false);
    leave();
    onClose();
  }

  // During a save the changes are already on their way, so closing asks nothing then.
  const isTyped = !isSaving && (preview.operations.length > 0 || isFillingIndex);

  return (
    <>
      <ModalBase
        isVisible={isVisible}
        // The button below is no slip.
        onClose={() => (isTyped ? setAsking(true) : close())}
        onSubmit={saveAll}
        isBusy={isBusy}
        allowCloseWhileBusy={isSaving}
        modalTitle="Table Settings"
        className="h-[min(780px,84vh)] sm:w-220"
        noContentOverflow
        content={() => {
          if (state.status === 'error') {
            return (
              <SettingsFailure
                error={state.error}
                wasSaving={state.wasSaving}
                canAuthenticateWithSso={canAuthenticateWithSso}
                onAuthenticate={authenticate}
                onRetry={load}
              />
            );
          }
          // Without a snapshot and without an error, the state is either loading or signing in,
          // and Waiting tells the two apart.
          if (!settings) return <Waiting isAuthenticating={state.status === 'authenticating'} />;
          return (
            <SettingsPage
              snapshot={settings.snapshot}
              draft={settings.draft}
              isReadOnly={isBusy || isTableBusy}
              onEdit={edit}
              preview={preview}
              given={given}
              progress={state.status === 'saving' ? state.progress : undefined}
              activeIndexName={props.activeIndexName ?? lastIndexName}
              onFillIndex={setFillingIndex}
              onReload={load}
            />
          );
        }}
        footer={() => (
          <ModalFooter
            start={
              <span role="status" className="flex items-center gap-2 text-soft tabular-nums">
                {isSaving && <Spinner />}
                {isFillingIndex
                  ? 'Add the new index first, or cancel it'
                  : statusText(state, preview.operations.length)}
                {state.status === 'ready' && !isTableBusy && <ReviewHint preview={preview} missing={given.missing} />}
              </span>
            }
          >
            <Button isDisabled={isBusy} onClick={close}>
              {state.status === 'error' ? 'Close' : 'Cancel'}
            </Button>
            {settings && (
              <Button
                variant="accent"
                otherTexts={['Save settings']}
                isLoading={isSaving}
                isDisabled={!canSave}
                onClick={saveAll}
              >
                {isSaving ? 'Updating…' : 'Save settings'}
              </Button>
            )}
          </ModalFooter>
        )}
      />
      <DiscardQuestion
        isVisible={isVisible && isAsking}
        text="The changes of the settings are not saved."
        onKeep={() => setAsking(false)}
        onDiscard={close}
      />
    </>
  );
}

/** Says why the button beside it does nothing yet. */
function ReviewHint({ preview, missing }: { preview: Preview; missing: number }) {
  // The problem goes first: a plan that failed has no confirmations to count.
  if (preview.problem) return <span className="text-bad">Review: there is a problem</span>;
  // With none missing this gives `false`, which React does not render.
  return missing > 0 && <span className="text-warn">Review: {missing} to confirm</span>;
}

/**
 * Serves both when there are no settings and when planning fails. Its empty operations keep the
 * save button disabled.
 */
const NOTHING_PLANNED: Preview = { operations: [], confirmations: [], problem: undefined };

function previewOf(snapshot: TableSettingsSnapshot, draft: TableSettingsDraft): Preview {
  try {
    // Planning throws on a draft that cannot be applied, for example with emptied read capacity
    // units. It runs during rendering, so the error is caught and becomes the plan's problem;
    // uncaught, it would take the dialog down while the user is still typing.
    return { ...planTableSettingsUpdate(snapshot, draft), problem: undefined };
  } catch (problem) {
    return { ...NOTHING_PLANNED, problem: problem as ControlPlaneError };
  }
}

function Waiting({ isAuthenticating }: { isAuthenticating: boolean }) {
  const text = isAuthenticating
    ? {
        title: 'Complete AWS sign-in in your browser…',
        description: 'Table settings will retry automatically after authentication.',
      }
    : {
        title: 'Loading fresh settings from DynamoDB…',
        description: 'Nothing is cached or changed while this page opens.',
      };
  return <EmptyState role="status" className="m-auto" {...text} actions={<Spinner />} />;
}

/**
 * The order of the checks matters: a running save and an error speak before the count of updates,
 * and "no changes" appears only when the settings are ready. Loading and signing in give nothing,
 * since the body already tells of them.
 */
function statusText(state: TableSettingsModalState, updates: number): string | undefined {
  if (state.status === 'saving') {
    const { progress } = state;
    // Stands until the first progress report arrives; from then on the step's label is shown, with
    // "starting…" while it has no detail.
    if (!progress) return 'Applying one DynamoDB update at a time…';
    return `${progress.label}: ${progress.detail ?? 'starting…'}`;
  }
  if (state.status === 'error') return 'Fix the problem above, then fetch the settings again';
  if (updates > 0) return `${countOf(updates, 'update')} will run serially`;
  return state.status === 'ready' ? 'No changes to save' : undefined;
}
