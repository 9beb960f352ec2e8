import { notifyInfo } from '../../../state/Notifications';
import type { DesignerModel } from '../../model';
import { importDataModel, type ModelImportResult } from './importDataModel';

/** Reads a model that the program itself made or brought along. Fails with a sentence when there is none. */
export function importModelState(file: unknown): DesignerModel {
  const result = importDataModel(file);
  for (const warning of result.warnings) console.warn(`Model import: ${warning}`);
  reportEarlierModel(result);
  return result.state;
}

export function reportEarlierModel({ state, earlierModel }: ModelImportResult): void {
  if (earlierModel) notifyInfo(`Your earlier model "${state.modelName}" is kept as "${earlierModel}".`);
}
