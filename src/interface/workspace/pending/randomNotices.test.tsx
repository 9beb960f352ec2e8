/*
 * Plays random edits, saves, undos and notice buttons against an opened table while a second
 * writer changes the same items. A seeded run loops over steps: the user changes something, others
 * may write, then an answer such as a save follows. The stored items from before and after that
 * answer are compared to find values of others that vanished without having been shown. About half
 * of the steps end with a fresh read, after which rows and notices are held against the stored
 * items.
 */
import { act, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { NOTES, openEditedTable } from '../../../../test/support/editedTable';
import { SampleRandom } from '../../../../test/support/samples/SampleRandom';
import { showNotices } from '../../../../test/support/showNotices';
import type { Item } from '../../../shared/values';
import { dismissToast } from '../../ui';
import { isUndoable } from '../history/useItemHistory';
import { changedKeys } from './queuedWrites';

/**
 * Must stay below 1000: the user writes the bare step number, and one of four digits would pass
 * for a number of others.
 */
const STEPS = 40;
const IDS = ['a', 'b', 'c', 'd'];
const NAMES = ['title', 'total'];

type Stored = Record<string, Item>;

/**
 * Shared with the helpers below, which read it when called and so follow the table of the running
 * test.
 */
let table: Awaited<ReturnType<typeof openEditedTable>>;
afterEach(() => {
  dismissToast();
  return table.close();
});

const waiting = () => table.queue.getState().enqueued;
const waitsFor = (id = '') => waiting().some(write => changedKeys(write).some(key => key.id === id));

const entries = () => table.history.getState().entries[NOTES] ?? [];

/** What notices say of the present, and whether it is true. */
const claims: [RegExp, (stored: Stored, ...parts: string[]) => boolean][] = [
  [
    /^Your change of item id="(\w)" is not in the table: "(\w+)" .* The table holds (?:no value|"(\d+)"), yours/,
    (stored, id = '', name = '', value) => waitsFor(id) && `${stored[id]?.[name]}` === `${value}`,
  ],
  [/^Your change of item id="(\w)".*: the item was deleted/, (stored, id = '') => waitsFor(id) && !stored[id]],
  [/^Item id="(\w)" has changed .*: save again/, (_, id) => waitsFor(id)],
  [/^(\d) items have changed .*: save again/, (_, count) => waiting().length >= Number(count)],
  [/(\d) operations? failed/, (_, count) => waiting().filter(({ error }) => error).length >= Number(count)],
  [/^Key change detected/, () => waiting().some(({ keyChange }) => keyChange)],
  [/waits? to be saved/, () => waiting().length > 0],
  [/Use "Force undo"/, () => entries().some(({ undoError }) => undoError)],
];

/** Others write numbers of four digits, and each of them once. */
const theirNumbers = (value: unknown) => new Set(JSON.stringify(value).match(/\b\d{4}\b/g));

test.each([1, 2, 3, 4, 5, 6, 7, 70])('whatever happens, notices are true and tell of every loss (%i)', async seed => {
  const random = new SampleRandom(seed);
  table = await openEditedTable(IDS.slice(0, 3).map((id): Item => ({ id, title: 0 })));
  showNotices(table);
  const notices = () => Array.from(screen.getByLabelText('Notifications').children, ({ textContent }) => textContent);
  // The extra row with an empty id leads to the branch that adds an item, and leaves something to
  // pick when no rows are left.
  const anyId = () => String(random.pick([...table.rows(), { id: '' }]).id);

  const changes = [
    (id: string, step: number) => table.edit(id, { [random.pick(NAMES)]: random.pick([step, undefined]) }),
    (id: string) => table.edit(id, { id: random.pick(IDS) }),
    (id: string) => table.manager.deleteRows(NOTES, [table.row(id)]),
    (id: string) => table.manager.discardRow(NOTES, table.row(id)),
  ];
  // Saving stands here twice to make it likelier than an undo or a click.
  const answers = [
    () => table.save(),
    () => table.save(),
    () => {
      const entry = random.pick(entries().filter(isUndoable));
      // The second argument is true for an entry that already carries an undo error.
      if (entry) table.manager.undo(entry, entry.undoError !== undefined);
    },
    () => random.pick(screen.queryAllByRole('button', { name: /^(Save mine|Take|Undo)/ }))?.click(),
  ];

  async function writeAsSomebodyElse(step: number): Promise<void> {
    const id = random.pick(IDS);
    const item = (await table.stored())[id];
    // An absent item can't be removed, so it is put anew. Otherwise the put spreads the stored
    // item and changes one attribute, as in title 1007 at step 7.
    if (item && random.chance(30)) await table.remove(id);
    else await table.put({ ...item, id, [random.pick(NAMES)]: 1000 + step });
  }

  // Numbers of others that the rows, notices or history have shown at the start of a step.
  // Overwriting one of these is no silent loss.
  const seen = new Set<string>();
  const look = () => {
    const known = [table.rows(), notices(), entries().map(({ before, after }) => [before, after])];
    for (const number of theirNumbers(known)) seen.add(number);
  };

  for (let step = 1; step <= STEPS; step++) {
    look();
    const id = anyId();
    // With void the callback returns nothing, so act treats it as synchronous.
    act(() => void (id ? random.pick(changes)(id, step) : table.add({ id: random.pick(IDS), title: step })));
    if (random.chance(40)) await writeAsSomebodyElse(step);
    const before: Stored = await table.stored();
    // Read before the answer, which may replace or dismiss notices that already told of the loss.
    const told = notices();
    await act(async () => {
      await random.pick(answers)();
      await table.settle();
    });
    const stored: Stored = await table.stored();
    const left = theirNumbers(stored);
    for (const item of Object.values(before)) {
      // Numbers of the user end at 40 and those of others begin at 1001. A missing attribute
      // becomes NaN and drops out.
      for (const name of NAMES.filter(each => Number(item[each]) > 1000)) {
        const number = `${item[name]}`;
        const isLost = !left.has(number) && !seen.has(number);
        if (isLost) expect([...told, ...notices()].join()).toMatch(RegExp(`"${name}"|other item|in \\d items`));
      }
    }
    // Skipping the read lets waiting changes and outdated rows last into later steps.
    if (random.chance(50)) continue;
    await act(() => table.fetch());
    const looks = table.looks();
    // Rows whose look has a truthy second entry are left out. The others must equal the stored
    // item, so a row whose item is gone fails here.
    for (const [index, row] of table.rows().entries()) if (!looks[index]?.[1]) expect(row).toEqual(stored[`${row.id}`]);
    for (const notice of notices()) {
      for (const [claim, isTrue] of claims) {
        const parts = claim.exec(notice);
        // A group that took no part in the match is undefined, which as text equals a missing
        // attribute: that is how "no value" is checked.
        if (parts) expect(isTrue(stored, ...parts.slice(1)), notice).toBe(true);
      }
    }
  }
});
