/*
 * Runs write requests through both functions of `returnedItems`, one inside the other, and
 * compares the result with the request plus the settings expected. Single writes and transactions
 * are covered, along with choices the caller has already made.
 */
import { expect, test } from 'vitest';
import { withConflictItemReturn, withOldItemReturn } from './returnedItems';

// A condition of blanks counts as none, and a `ReturnValues` of "NONE" stays as it is. A lone
// condition check is no single write, so it gains nothing.
test.each([
  { type: 'PUT', request: { ConditionExpression: 'a = :a' }, asks: ['conflict', 'old'] },
  { type: 'put_item', request: {}, asks: ['old'] },
  { type: 'UPDATE', request: { ConditionExpression: '  ' }, asks: ['old'] },
  { type: 'DELETE', request: { ConditionExpression: 'a = :a', ReturnValues: 'NONE' }, asks: ['conflict'] },
  { type: 'CONDITION_CHECK', request: { ConditionExpression: 'a = :a' }, asks: [] },
])('$type of $request asks for: $asks', ({ type, request, asks }) => {
  expect(withOldItemReturn(type, withConflictItemReturn(type, request))).toEqual({
    ...request,
    ...(asks.includes('conflict') && { ReturnValuesOnConditionCheckFailure: 'ALL_OLD' }),
    ...(asks.includes('old') && { ReturnValues: 'ALL_OLD' }),
  });
});

test('a transaction asks for the stored item of each entry that does not say otherwise', () => {
  const key = { TableName: 't', Key: { id: 1 } };
  const request = {
    TransactItems: [{ Delete: key }, { ConditionCheck: { ...key, ReturnValuesOnConditionCheckFailure: 'NONE' } }, {}],
  };
  // `withOldItemReturn` leaves transactions alone, so no entry gains `ReturnValues`. The empty
  // entry has no known kind and comes back unchanged.
  expect(withOldItemReturn('TRANSACT_WRITE_ITEMS', withConflictItemReturn('TRANSACT_WRITE_ITEMS', request))).toEqual({
    TransactItems: [
      { Delete: { ...key, ReturnValuesOnConditionCheckFailure: 'ALL_OLD' } },
      { ConditionCheck: { ...key, ReturnValuesOnConditionCheckFailure: 'NONE' } },
      {},
    ],
  });
});
