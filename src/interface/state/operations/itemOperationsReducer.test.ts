/*
 * Drives the reducer of item writes through a real store and checks both its results: the next
 * state and the requests sent to the fake platform. Writes begin as enqueued, are marked as
 * loading when sent, and then complete, fail or are discarded. The last tests check the parameters
 * that `makeItemOperation` builds for each type of write.
 */
import { beforeEach, expect, test } from 'vitest';
import { createFakePlatform, type FakePlatform } from '../../../../test/support/fakePlatform';
import type { ItemOperationFailure, ItemOperationResult } from '../../../shared/protocol/tables';
import { setPlatform } from '../../platform';
import { createStore, type Store } from '../../utils/createStore';
import { type ItemOperationsAction, type ItemOperationsState, itemOperationsReducer } from './itemOperationsReducer';
import { makeItemOperation } from './makeItemOperation';

const ORDERS = 'dev#eu-west-1#orders';
const USERS = 'dev#eu-west-1#users';
const conflict: ItemOperationFailure = {
  kind: 'other',
  name: 'ConditionalCheckFailedException',
  message: 'The condition failed',
};

let fake: FakePlatform;
let queue: Store<ItemOperationsState, ItemOperationsAction>;

// The platform has to be set before a dispatch, because the reducer itself sends. The write of the
// other table stands between the two orders, so that a change of order shows.
beforeEach(() => {
  fake = createFakePlatform();
  setPlatform(fake);
  queue = createStore(itemOperationsReducer, { enqueued: [], completed: [] });
  for (const [id, tablePath] of [
    ['o1', ORDERS],
    ['u1', USERS],
    ['o2', ORDERS],
  ] as const) {
    queue.dispatch({ type: 'ADD', tablePath, operationType: 'PUT', params: { id }, id, options: { source: 'grid' } });
  }
});

const enqueuedIds = () => queue.getState().enqueued.map(({ id }) => id);
const loadingIds = () =>
  queue
    .getState()
    .enqueued.filter(({ isLoading }) => isLoading)
    .map(({ id }) => id);

test('saving a table sends its writes once, in their order and behind those of other tables', () => {
  queue.dispatch({ type: 'EXECUTE', id: 'o1' });
  queue.dispatch({ type: 'EXECUTE', id: 'o1' });
  expect(fake.sentOn('ITEM_OPERATION_REQUEST').map(({ id }) => id)).toEqual(['o1']);

  queue.dispatch({ type: 'ADD', tablePath: ORDERS, operationType: 'DELETE', params: { id: 'o3' }, id: 'o3' });
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath: ORDERS });
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath: ORDERS });
  expect(fake.sentOn('ITEM_OPERATION_REQUESTS').map(batch => batch.map(({ id }) => id))).toEqual([['o2', 'o3']]);
  // Starting moves writes to the end: o1 went behind o2 first, then o2 and o3 went behind o1. Only
  // u1 was never started, so it is now in front.
  expect(enqueuedIds()).toEqual(['u1', 'o1', 'o2', 'o3']);
  expect(loadingIds()).toEqual(['o1', 'o2', 'o3']);
});

test('a failed write stays, keeps its first error and is sent again without it', () => {
  queue.dispatch({ type: 'EXECUTE_ALL', tablePath: ORDERS });
  // Two errors for one write in the same action: the first has to win, although a map built in
  // this order would keep the last.
  const failures = [
    { id: 'o1', error: conflict },
    { id: 'o1', error: { ...conflict, name: 'Later' } },
  ];
  queue.dispatch({ type: 'MARK_MANY_FAILED', failures });
  expect(queue.getState().enqueued.find(({ id }) => id === 'o1')).toMatchObject({ isLoading: false, error: conflict });

  queue.dispatch({ type: 'EXECUTE', id: 'o1' });
  expect(fake.sentOn('ITEM_OPERATION_REQUEST')[0]).toMatchObject({ id: 'o1', isLoading: true });
  // The key itself has to be gone, not just set to undefined.
  expect(fake.sentOn('ITEM_OPERATION_REQUEST')[0]).not.toHaveProperty('error');
});

test('a write that succeeded keeps what it was for, with the request as it was sent', () => {
  const sent = { ConditionExpression: 'attribute_exists(id)' };
  // The parameters given here are laid over those of the waiting write, so its `Item` stays and
  // the condition is added.
  queue.dispatch({ type: 'ADD_COMPLETED', id: 'o1', params: sent });
  expect(queue.getState().completed).toMatchObject([
    { id: 'o1', source: 'grid', params: { ...sent, Item: { id: 'o1' } } },
  ]);

  // This write was never in the queue, like one discarded while on its way. Its result is still
  // recorded, behind the earlier one.
  const late: ItemOperationResult = { ...makeItemOperation(ORDERS, 'PUT', {}, 'discarded'), endDate: '1.00' };
  queue.dispatch({ type: 'ADD_MANY_COMPLETED', params: [late] });
  expect(queue.getState().completed.map(({ id }) => id)).toEqual(['o1', 'discarded']);
  expect(enqueuedIds()).toEqual(['u1', 'o2']);
});

test('discarding a table takes its writes in every state, and none of another table', () => {
  // o2 is on its way and o1 still waits, so both states are covered.
  queue.dispatch({ type: 'EXECUTE', id: 'o2' });
  queue.dispatch({ type: 'DISCARD_ALL', tablePath: ORDERS });
  expect(enqueuedIds()).toEqual(['u1']);
});

test('an unknown write or table changes nothing and sends nothing', () => {
  const before = queue.getState();
  const actions: ItemOperationsAction[] = [
    { type: 'EXECUTE', id: 'x' },
    { type: 'EXECUTE_ALL', tablePath: 'x' },
    { type: 'ADD_COMPLETED', id: 'x' },
    { type: 'MARK_FAILED', id: 'x', error: conflict },
    { type: 'DISCARD', id: 'x' },
  ];
  for (const action of actions) queue.dispatch(action);
  // The very same object, not an equal one, so whoever compares states sees no change.
  expect(queue.getState()).toBe(before);
  expect(fake.sent).toEqual([]);
});

const guard = {
  ConditionExpression: '#a = :a',
  ExpressionAttributeNames: { '#a': 'a' },
  ExpressionAttributeValues: {},
};
/**
 * The empty map of values is left out, since DynamoDB refuses an empty
 * `ExpressionAttributeValues`.
 */
const kept = { ConditionExpression: '#a = :a', ExpressionAttributeNames: { '#a': 'a' } };
const entries = [{ Delete: { TableName: 'orders', Key: { id: 1 } } }];

// The table name is the last part of the path: "dev#eu-west-1#orders" gives "orders". A PUT
// carries its data as `Item`, DELETE and UPDATE as `Key`. The transactions drop what does not
// belong beside `TransactItems`: the guard in one case, the token in the other.
test.each([
  [makeItemOperation(ORDERS, 'PUT', { id: 1 }, undefined, guard), { TableName: 'orders', Item: { id: 1 }, ...kept }],
  [makeItemOperation(ORDERS, 'DELETE', { id: 1 }, undefined, guard), { TableName: 'orders', Key: { id: 1 }, ...kept }],
  [
    makeItemOperation(ORDERS, 'UPDATE', { id: 1 }, undefined, { ...guard, UpdateExpression: 'REMOVE b' }),
    { TableName: 'orders', Key: { id: 1 }, UpdateExpression: 'REMOVE b', ...kept },
  ],
  [makeItemOperation(ORDERS, 'TRANSACT_WRITE', entries, undefined, guard), { TransactItems: entries }],
  [
    makeItemOperation(ORDERS, 'TRANSACT_WRITE_ITEMS', { TransactItems: entries, ClientRequestToken: 'a' }),
    { TransactItems: entries },
  ],
])('$operationType is built as DynamoDB takes it', (operation, params) => {
  expect(operation.params).toEqual(params);
  // The start is a text of digits that ends in ".00", not a number or a Date.
  expect(operation.startDate).toMatch(/^\d+\.00$/);
});
