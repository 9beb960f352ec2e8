import { isRecord } from '../../../shared/values/isRecord';
import { ExplainedError } from '../errors/ExplainedError';

/** The members of any answer that hold items; the first and the last those of a failed write. */
export interface Answer {
  Item?: object;
  Items?: unknown;
  CancellationReasons?: object[];
  Count?: unknown;
  ScannedCount?: unknown;
  LastEvaluatedKey?: unknown;
}

/** Gives the answer back when its items can be relied on: a page that only looks empty would be taken for the truth. */
export function checkedAnswer(answer: Answer = {}): Answer {
  const { Items, Count = 0, ScannedCount = 0, LastEvaluatedKey } = answer;
  const isList = Items === undefined || (Array.isArray(Items) && Items.every(isRecord));
  if (!isList) throw new ExplainedError('The database answered with something else than a list of items.');
  const isCounted = typeof Count === 'number' && typeof ScannedCount === 'number';
  if (!isCounted || !isRecord(LastEvaluatedKey ?? {})) {
    throw new ExplainedError('The database did not say as DynamoDB does how its list of items goes on.');
  }
  return answer;
}

/** Something that is no DynamoDB has taken the request for a good one. Nobody knows whether it was carried out. */
export function unreadableAnswer(): Error {
  const failure = new ExplainedError(
    'The database answered with something else than data. Another program may stand in between.',
  );
  return Object.assign(failure, { retryable: true });
}
