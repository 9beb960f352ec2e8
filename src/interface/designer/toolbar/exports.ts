/*
 * Offers the designer's model in three formats and passes the converted result to the callback for
 * that format. Conversion and delivery run inside one wrapper, which turns a failure into a
 * notification.
 */
import { notifyError } from '../../state/Notifications';
import type { MenuEntry } from '../../ui';
import { type ModelSchema, toolboxModelCode, toWorkbenchModel, type WorkbenchModel } from '../files';
import type { ModelStore } from '../model';
import type { toNewTableInitialData } from './toNewTableInitialData';

/** Where the designer's results go. */
export interface DesignerOutputs {
  onExport: (value: WorkbenchModel) => void;
  /**
   * Gets only the schema part of the workbench model, not the whole of it.
   */
  onOnetableExport: (value: ModelSchema) => void;
  onDynamoDBToolboxModelExport: (code: string) => void;
  /** Leads to the form for a new table, which begins with the data. */
  setNewTableInitialData: (data: ReturnType<typeof toNewTableInitialData>) => void;
}

/**
 * The model is read from the store when an entry is chosen, not when the menu is built, so edits
 * made in between are exported too.
 */
export function exportMenuItems(store: ModelStore, outputs: DesignerOutputs): MenuEntry[] {
  return [
    {
      id: 'workbench',
      label: 'As Sorvanta / NoSQL Workbench model',
      onSelect: () => void handOver(() => outputs.onExport(toWorkbenchModel(store.model))),
    },
    {
      id: 'onetable',
      label: 'As dynamodb-onetable model',
      onSelect: () => void handOver(() => outputs.onOnetableExport(toWorkbenchModel(store.model).ModelSchema)),
    },
    {
      id: 'toolbox',
      label: 'As dynamodb-toolbox model',
      onSelect: () =>
        void handOver(async () => outputs.onDynamoDBToolboxModelExport(await toolboxModelCode(store.model))),
    },
  ];
}

/** Gives a result away, or says why there is none. */
export async function handOver(work: () => unknown): Promise<void> {
  // The work is called inside the try and awaited there, so both a direct throw and a rejected
  // promise are caught. Callers can therefore drop the returned promise.
  try {
    await work();
  } catch (error) {
    notifyError(error);
  }
}
