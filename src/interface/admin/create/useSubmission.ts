import { useContext, useEffect, useRef, useState } from 'react';
import type { CreateTableParams } from '../../../shared/protocol/tables';
import type { ImportTableParams } from '../../../shared/protocol/transfer';
import { tablePathOf } from '../../../shared/text/tablePath';
import { safeErrorMessage } from '../../platform/safeErrors';
import { notifyError, notifySuccess } from '../../state/Notifications';
import { getSelectedTab, type TabRecord, TabsContext } from '../../state/tabs';
import { createTable } from './requests/createTable';
import { importTable } from './requests/importTable';
import { validateCreateTableParams } from './table/validateCreateTableParams';

export interface Submission {
  /** "waiting": the table was accepted, and cannot be used yet. */
  status: 'idle' | 'creating' | 'waiting';
  error?: string | undefined;
}

interface ImportSubmission {
  requestId: string;
  /** Gives what ImportTable is sent beside the table. */
  prepare: () => Promise<Omit<ImportTableParams, 'TableCreationParameters'>>;
}

/** Creates tables in the profile of the tab. What has begun is brought to its end even when the form is gone. */
export function useSubmission(
  { key: tabKey, profileName: profile }: TabRecord,
  region: string,
  /** Called when AWS has taken everything that the form holds. */
  onDone: () => void,
) {
  const { getState, dispatch } = useContext(TabsContext.storeContext);
  const [submission, setSubmission] = useState<Submission>({ status: 'idle' });
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  async function submit({ TableName }: CreateTableParams, work: (tablePath: string) => Promise<void>): Promise<void> {
    if (!profile) return;
    setSubmission({ status: 'creating' });
    try {
      await work(tablePathOf({ profileName: profile, region, tableName: TableName }));
      setSubmission({ status: 'idle' });
      onDone();
    } catch (failure) {
      const error = safeErrorMessage(failure);
      setSubmission({ status: 'idle', error });
      if (!isShown.current) notifyError(error, `The table "${TableName}" could not be created`);
    }
  }

  return {
    submission,

    create: (params: CreateTableParams) =>
      submit(params, async tablePath => {
        const problem = validateCreateTableParams(params);
        if (problem) throw new Error(problem);
        await createTable({ region, profile, params, tablePath }, () => setSubmission({ status: 'waiting' }));
        notifySuccess('Table Created!');
        dispatch({ type: 'ADD_TABLE', tablePath });
        if (isShown.current) dispatch({ type: 'NEW_TAB', tablePath, profileName: profile });
      }),

    createFromS3: (TableCreationParameters: CreateTableParams, { requestId, prepare }: ImportSubmission) =>
      submit(TableCreationParameters, async tablePath => {
        const params = { TableCreationParameters, ...(await prepare()) };
        const description = await importTable({ region, profile, requestId, params, tablePath });
        const status = description?.ImportStatus ? ` (${description.ImportStatus})` : '';
        notifySuccess(`Table import accepted by AWS${status}.`);
        // DynamoDB has made the table, and goes on to fill it.
        dispatch({ type: 'REGION_TABLES_REQUESTED', profileName: profile, region, force: true });
        // The action is about the selected tab, which may be another one by now.
        if (isShown.current && getSelectedTab(getState())?.key === tabKey) {
          dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'IMPORTEXPORT' });
        }
      }),
  };
}
