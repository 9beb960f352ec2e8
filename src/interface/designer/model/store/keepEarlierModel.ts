import { canonicalJson } from '../../../../shared/values';
import { earlierName } from '../../../utils/earlierName';
import { pageStorage } from '../../../utils/pageStorage';
import { normalizeAttributeType } from '../attributeTypes';
import { sortRowsBy } from '../cellText';
import { cellsOf } from '../rows';
import type { AccessPattern, DesignerModel } from '../types';
import { loadModelQueries, saveModelQueries } from './accessPatterns';
import { isModelNameTaken, loadSavedModel } from './savedModels';

/**
 * Call it before another model takes the name of a saved one, and its access patterns those of that one.
 * Copies what would be lost to a free name and returns that. Fails with a sentence, and changes nothing, when there
 * is no room for the copy.
 */
export function keepEarlierModel(
  model: DesignerModel,
  accessPatterns: readonly AccessPattern[] | undefined,
): string | undefined {
  const { modelName } = model;
  const earlier = loadSavedModel(modelName)?.model;
  const patterns = loadModelQueries(modelName);
  const arePatternsLost = accessPatterns !== undefined && patternsText(patterns) !== patternsText(accessPatterns);
  if (!earlier || (contentText(earlier) === contentText(model) && !arePatternsLost)) return undefined;
  const name = earlierName(modelName, isModelNameTaken);
  pageStorage.designerModel.of(name).save({ ...earlier, modelName: name });
  if (patterns.length > 0) saveModelQueries(name, patterns);
  return name;
}

/** One text for models that differ only in their dates, ids, the selected index and the order that follows from it. */
function contentText({ entityTypeAttributeName, indexes, excludedColumns, data }: DesignerModel): string {
  return canonicalJson({
    entityTypeAttributeName,
    excludedColumns,
    indexes: indexes.map(({ isSelected, ...index }) => index),
    rows: sortRowsBy(data, indexes[0]!.hash).map(row =>
      cellsOf(row).map(([name, { type, value, template }]) => [
        name,
        normalizeAttributeType(type),
        value,
        template || undefined,
      ]),
    ),
  });
}

function patternsText(patterns: readonly AccessPattern[]): string {
  return canonicalJson(
    patterns.map(pattern => ({
      ...pattern,
      // What was saved in the designer says nothing of it, unlike a file.
      operation: pattern.operation || 'Query',
      filterExpressions: pattern.filterExpressions.map(({ id, createdAt, ...filter }) => filter),
    })),
  );
}
