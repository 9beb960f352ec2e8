/*
 * Predicts from a table's description whether a request is a Query or a Scan, on which keys, and
 * at what cost. The key schemas become candidates and the condition is sorted into equalities and
 * ranges; then one of three writers words the result: `explainScan` without a condition,
 * `explainIndexUse` for keys that fit, `explainMisfit` otherwise. All steps share one `warnings`
 * array, which ends up in the result.
 */
import { explainIndexUse, fits } from './explainIndexUse';
import { explainMisfit } from './explainMisfit';
import { fullScanCostNote } from './fullScanCostNote';
import { classifyKeyConditions } from './keyConditions';
import { keySchemaCandidates } from './keySchemaCandidates';
import type { ExplainedTable, ExplainRequest, Explanation, KeySchemaCandidate, QueryExplanation } from './types';

/**
 * Both limits are exclusive and either is enough: 1,000 items are not yet large, 1,001 are.
 */
const LARGE_ITEM_COUNT = 1_000;
const LARGE_SIZE = 10_485_760;

/** Tells how DynamoDB would serve a request, without sending it. */
export function explainQuery(table: ExplainedTable, request: ExplainRequest): QueryExplanation {
  const { keyConditionExpression = '', expressionAttributeNames, indexName } = request;
  const candidates = keySchemaCandidates(table);
  // The candidate of the table itself is called "table", so the kind is checked too: an
  // `indexName` of "table" must not find it.
  const named = candidates.find(({ name, kind }) => kind !== 'table' && name === indexName);
  const warnings: string[] = [];
  if (indexName && !named) {
    warnings.push(`Index "${indexName}" does not exist on this table; DynamoDB would reject the request.`);
  }
  // Spreading this copies the reference to `warnings`, not its content, so what the writers add to
  // the array still reaches the result.
  const common = { warnings, tableStats: statsOf(table), candidates };
  if (!keyConditionExpression.trim()) return { ...explainScan(common, request, named), ...common };

  const keyCondition = classifyKeyConditions(keyConditionExpression, expressionAttributeNames);
  if (keyCondition.unparsed.length > 0) {
    const terms = keyCondition.unparsed.join(' | ');
    warnings.push(`Could not interpret: ${terms}. Key conditions support =, <, <=, >, >=, BETWEEN and begins_with().`);
  }
  const fitting = candidates.filter(candidate => fits(candidate, keyCondition));
  // A named index is used or nothing is; another that fits does not step in. Without a name, or
  // with one that was not found, the first that fits wins, so the order of the candidates decides.
  const chosen = named ? fitting.find(candidate => candidate === named) : fitting[0];
  if (chosen) {
    const others = named ? [] : fitting.slice(1);
    return { ...explainIndexUse(chosen, keyCondition, request, others, warnings), keyCondition, ...common };
  }
  if (named) {
    const { name, partitionKey, sortKey } = named;
    const keys = `partition key ${partitionKey}${sortKey ? `, sort key ${sortKey}` : ''}`;
    warnings.push(`The key condition does not fit index "${name}" (${keys}).`);
  }
  const misfit = { expression: keyConditionExpression, condition: keyCondition, named };
  return { ...explainMisfit(misfit, common), keyCondition, ...common };
}

type Common = Pick<QueryExplanation, 'warnings' | 'tableStats' | 'candidates'>;

/** Nobody may have counted yet. */
const countOf = (value: number | undefined) => (Number.isFinite(value) && value! > 0 ? value! : 0);

function statsOf(table: ExplainedTable): QueryExplanation['tableStats'] {
  const items = countOf(table.ItemCount);
  const bytes = countOf(table.TableSizeBytes);
  return {
    itemCount: Math.round(items),
    tableSizeBytes: Math.round(bytes),
    isLarge: items > LARGE_ITEM_COUNT || bytes > LARGE_SIZE,
  };
}

function explainScan(
  { candidates, tableStats, warnings }: Common,
  { filterExpression }: ExplainRequest,
  named: KeySchemaCandidate | undefined,
): Explanation {
  // The defaults apply to undefined counts: an index without its own is judged by those of the
  // table. The first candidate is the table, so there is one even when no index is named.
  const {
    name,
    kind,
    itemCount = tableStats.itemCount,
    sizeBytes = tableStats.tableSizeBytes,
  } = named ?? candidates[0]!;
  if (tableStats.isLarge) warnings.push('The table is large; prefer a Query with a partition key condition.');
  const end = filterExpression ? ' and filters them afterwards.' : '.';
  return {
    operation: 'Scan',
    index: named ? name : null,
    indexKind: kind,
    reason: `No KeyConditionExpression was given, so the request reads every item${end}`,
    costNote: fullScanCostNote(countOf(itemCount), countOf(sizeBytes), named ? `index ${name}` : 'the table'),
  };
}
