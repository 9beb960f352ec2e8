/*
 * Runs checkPayload on sound and malformed payloads against one shape, checking the names it
 * reports and the empty values it fills in.
 */
import { expect, test } from 'vitest';
import { checkPayload, type PayloadShape } from './payloadShape';

/**
 * Only one variant of the union has `name`, so the shape cannot demand it with a plain 'text'.
 */
type Request = {
  id: string;
  limit?: number;
  mode?: 'all' | 'new';
  names: string[];
  options: object;
} & ({ action: 'list' } | { action: 'create'; name: string });

const shape: PayloadShape<Request> = {
  id: 'text',
  limit: 'number?',
  mode: ['all', 'new', undefined],
  names: 'texts',
  options: 'record',
  action: ['list', 'create'],
  name: 'text?',
};
const right = { id: 'a', names: [], options: {}, action: 'list' };

test.each([
  { fault: 'nothing', payload: right, wrong: [] },
  { fault: 'nothing, with every member', payload: { ...right, limit: 0, mode: 'new', name: '' }, wrong: [] },
  { fault: 'no payload', payload: undefined, wrong: ['id', 'names', 'options', 'action'] },
  { fault: 'a list', payload: [right], wrong: ['id', 'names', 'options', 'action'] },
  {
    fault: 'values of other kinds',
    payload: { id: 1, limit: Number.NaN, mode: 'old', names: ['a', 1], options: null, action: 'drop', name: null },
    wrong: ['id', 'limit', 'mode', 'names', 'options', 'action', 'name'],
  },
  { fault: 'lists for records', payload: { ...right, options: [], names: { 0: 'a' } }, wrong: ['names', 'options'] },
])('finds $fault', ({ payload, wrong }) => {
  const checked = checkPayload(payload, shape);
  // Order counts: names follow the shape, so the last case expects `names` before `options`
  // although its payload lists `options` first.
  expect(checked.wrong).toEqual(wrong);
  // A wrong `limit`, `mode`, `action` or `name` becomes undefined instead, as optional kinds and
  // value lists have no empty value.
  const empties = Object.entries({ id: '', names: [], options: {} }).filter(([name]) => checked.wrong.includes(name));
  expect(checked.payload).toMatchObject(Object.fromEntries(empties));
});
