import { saveModelQueries } from '../../model';
import { keepEarlierModel } from '../../model/store/keepEarlierModel';
import { type ConvertedModel, convertModelFile } from './convertModelFile';

export interface ModelImportResult extends Omit<ConvertedModel, 'patterns'> {
  /** How many access patterns came with the model. */
  accessPatterns: number;
  /** Where the user's other model of the same name is now. */
  earlierModel?: string | undefined;
}

/**
 * Reads a model out of a file and stores its access patterns; storing the model is up to the caller.
 * Fails with a sentence when the file holds no model, or when the user's own one of that name finds no room elsewhere.
 */
export function importDataModel(file: unknown, tableName?: string): ModelImportResult {
  const { patterns, ...result } = convertModelFile(file, tableName);
  const earlierModel = keepEarlierModel(result.state, patterns);
  if (patterns) saveModelQueries(result.state.modelName, patterns);
  return { ...result, accessPatterns: patterns?.length ?? 0, earlierModel };
}
