/*
 * Exercises the planner of table settings as a whole, from a snapshot and a draft to the labels,
 * inputs and confirmations it returns. `plan` merges a few changes into an otherwise empty draft
 * and a few facts into a default snapshot, while `problem` reduces a run to its error message or
 * "none". That lets one table of cases hold both accepted and refused drafts. The order of the
 * labels matters in several tests, because it is the order of the planned operations.
 */
import { describe, expect, test } from 'vitest';
import { settingsSnapshot } from '../../../../test/support/settingsSnapshot';
import type { GsiDraft, TableSettingsDraft, TableSettingsSnapshot } from '../../protocol/tableSettings';
import { planTableSettings } from './planTableSettings';

type Changes = Partial<TableSettingsDraft>;

const emptyDraft = { table: {}, globalSecondaryIndexes: [] };

/**
 * Runs the planner on the default snapshot with `facts` applied, and splits the operations into
 * labels and inputs so that a test can check one without the other.
 */
function plan(changes: Changes, facts: Partial<TableSettingsSnapshot> = {}) {
  const snapshot = settingsSnapshot(facts);
  // Names every index of the snapshot without wanting anything for it. A test that passes its own
  // `globalSecondaryIndexes` replaces this whole list, as the spread of `changes` comes last.
  const globalSecondaryIndexes = snapshot.globalSecondaryIndexes.map(({ indexName }) => ({ indexName }));
  const { operations, confirmations } = planTableSettings(snapshot, {
    ...emptyDraft,
    globalSecondaryIndexes,
    ...changes,
  });
  return { labels: operations.map(({ label }) => label), inputs: operations.map(({ input }) => input), confirmations };
}

/** The message of the problem that ends the planning. */
function problem(changes: Changes, facts: Partial<TableSettingsSnapshot> = {}): string {
  try {
    plan(changes, facts);
  } catch (failure) {
    return (failure as { message: string }).message;
  }
  // Reached only when planning succeeds, so a case can expect "none" for a draft that is accepted.
  return 'none';
}

/**
 * Status and throughput as the snapshot reports them. The table has the same throughput members,
 * so `index('')` also stands in for its facts.
 */
const index = (name: string, status = 'ACTIVE', units = 5) => ({
  indexName: name,
  status,
  onDemandThroughput: {},
  warmThroughput: {},
  provisionedThroughput: { readCapacityUnits: units, writeCapacityUnits: units },
});
/**
 * The keys, projection and size of an index, which the snapshot keeps under `indexes`, apart from
 * the throughput list. A test that deletes a global index fills both.
 */
const indexFacts = (indexName: string) => ({
  indexName,
  keySchema: [],
  projection: { type: 'ALL' as const },
  status: 'ACTIVE',
  itemCount: 1200,
});
/**
 * A valid draft by default, so that a case has to state only the member it is about.
 */
const newIndex = (changes: Partial<GsiDraft> = {}): GsiDraft => ({
  indexName: 'by-status',
  partitionKey: { name: 'status', type: 'S' },
  projection: { type: 'KEYS_ONLY' },
  ...changes,
});
const creating = (...create: GsiDraft[]): Changes => ({ globalSecondaryIndexUpdates: { create, delete: [] } });
/**
 * The table and both indexes start at 5 read and 5 write units, the values that reappear below as
 * the unchanged halves.
 */
const provisioned: Partial<TableSettingsSnapshot> = {
  billingMode: 'PROVISIONED',
  table: { ...index(''), warmThroughput: { readUnitsPerSecond: 12_000 } },
  globalSecondaryIndexes: [index('by-date'), index('by-city')],
};

// The draft wants nothing in these cases, yet planning fails: the state of the table, its indexes
// and its replicas is checked regardless of the changes.
test('a table that is still changing takes nothing new', () => {
  expect([
    problem({}, { tableStatus: 'UPDATING' }),
    problem({}, { globalSecondaryIndexes: [index('by-date', 'CREATING')] }),
    problem(
      {},
      { replicas: { available: true, regionChoices: [], replicas: [{ regionName: 'a', status: 'CREATING' }] } },
    ),
  ]).toEqual([
    'Table orders is UPDATING. Wait until it is ACTIVE before saving settings.',
    'Global secondary index by-date is CREATING. Wait until it is ACTIVE before saving settings.',
    'Replica a is CREATING. Wait until it is ACTIVE before saving settings.',
  ]);
});

describe('capacity', () => {
  test('a switch to provisioned capacity carries the table and every index', () => {
    const facts = { globalSecondaryIndexes: [index('by-date')] };
    const capacity = { readCapacityUnits: 3, writeCapacityUnits: 4 };
    const changes: Changes = { billingMode: 'PROVISIONED', table: capacity };
    // The snapshot reports 5 units for the index, but they are not taken over: a switch needs
    // capacity from the draft for each index.
    expect(problem(changes, facts)).toBe('GSI by-date read capacity units must be a positive integer.');
    const ProvisionedThroughput = { ReadCapacityUnits: 3, WriteCapacityUnits: 4 };
    const globalSecondaryIndexes = [{ indexName: 'by-date', ...capacity }];
    // Table and index travel in one input, not in a call for each.
    expect(plan({ ...changes, globalSecondaryIndexes }, facts).inputs).toEqual([
      {
        TableName: 'orders',
        BillingMode: 'PROVISIONED',
        ProvisionedThroughput,
        GlobalSecondaryIndexUpdates: [{ Update: { IndexName: 'by-date', ProvisionedThroughput } }],
      },
    ]);
  });

  test('only what changed is sent, with its other half as it is', () => {
    // by-date wants nothing and must be missing from the update. The table goes from 5/5 to 8/5
    // and by-city from 5/5 to 5/9, because each pair is sent whole.
    const changes: Changes = {
      table: { readCapacityUnits: 8 },
      globalSecondaryIndexes: [{ indexName: 'by-date' }, { indexName: 'by-city', writeCapacityUnits: 9 }],
    };
    expect(plan(changes, provisioned)).toMatchObject({
      labels: ['table orders, GSI by-city provisioned capacity'],
      inputs: [
        {
          ProvisionedThroughput: { ReadCapacityUnits: 8, WriteCapacityUnits: 5 },
          GlobalSecondaryIndexUpdates: [
            {
              Update: { IndexName: 'by-city', ProvisionedThroughput: { ReadCapacityUnits: 5, WriteCapacityUnits: 9 } },
            },
          ],
        },
      ],
    });
  });

  test('an absent maximum is removed, unless the user never touched it', () => {
    const table = { ...index(''), onDemandThroughput: { maxReadRequestUnits: 500 } };
    // No changes at all still remove the reported 500, since an absent maximum means none is
    // wanted.
    expect(plan({}, { table }).inputs).toEqual([
      { TableName: 'orders', OnDemandThroughput: { MaxReadRequestUnits: -1 } },
    ]);
    // The user saw no maximum for reads and removes the one for writes; a colleague has just set both.
    const both = { ...table, onDemandThroughput: { maxReadRequestUnits: 500, maxWriteRequestUnits: 500 } };
    // The kept read maximum is left out of the input, so only writes get -1.
    expect(plan({ table: { keptMaximums: ['maxReadRequestUnits'] } }, { table: both }).inputs).toEqual([
      { TableName: 'orders', OnDemandThroughput: { MaxWriteRequestUnits: -1 } },
    ]);
  });

  test('a provisioned table takes no maximum, but may still report an old one', () => {
    const table = { ...index(''), onDemandThroughput: { maxReadRequestUnits: 500 } };
    // `table` comes after the spread and replaces the one from `provisioned`.
    const facts = { ...provisioned, table };
    // Repeating the reported 500 is no request for a maximum, whereas 501 is.
    expect(problem({ table: { maxReadRequestUnits: 500 } }, facts)).toBe('none');
    expect(problem({ table: { maxReadRequestUnits: 501 } }, facts)).toMatch('only applies to PAY_PER_REQUEST tables');
  });

  // The cases sit on both sides of each border with a quota of 40,000: a maximum has to stay below
  // it, while warm throughput may reach it. The last two need the 12,000 warm reads set in the
  // body, as 11,000 would be a decrease.
  test.each([
    { table: { maxReadRequestUnits: 39_999 }, expected: 'none' },
    { table: { maxReadRequestUnits: 40_000 }, expected: /lower than the current read throughput quota \(40,000\)/ },
    { table: { warmWriteUnitsPerSecond: 40_000 }, expected: 'none' },
    { table: { warmWriteUnitsPerSecond: 40_001 }, expected: /cannot exceed the current write throughput quota/ },
    { table: { warmReadUnitsPerSecond: 11_000 }, expected: /cannot be decreased/ },
    { table: { warmReadUnitsPerSecond: 1.5 }, expected: /must be a positive integer/ },
  ])('the quota of the account limits $table', ({ table, expected }) => {
    const warm = { ...index(''), warmThroughput: { readUnitsPerSecond: 12_000 } };
    expect(problem({ table }, { table: warm })).toMatch(expected);
    const quota = { read: 40_000, write: 40_000, source: 'aws-default' as const };
    // Repeats the cases refused for the quota with one that is merely the AWS default, which must
    // not limit anything. The other cases are skipped, because their outcome does not depend on
    // the quota.
    if (/quota/.test(String(expected))) expect(problem({ table }, { table: warm, quota })).toBe('none');
  });
});

describe('streams and time to live', () => {
  // Each of the two settings has to end its old state before the new one starts, so the order of
  // the labels is part of the expectation. The blanks around "new" must be gone from the label.
  test('another view type or attribute is an off and an on', () => {
    const facts: Partial<TableSettingsSnapshot> = {
      streams: { available: true, enabled: true, viewType: 'NEW_IMAGE' },
      timeToLive: { available: true, status: 'ENABLED', attributeName: 'old' },
    };
    const changes: Changes = {
      streams: { enabled: true, viewType: 'KEYS_ONLY' },
      timeToLive: { enabled: true, attributeName: ' new ' },
    };
    expect(plan(changes, facts).labels).toEqual([
      'table orders stream off',
      'table orders stream on (KEYS_ONLY)',
      'table orders TTL off (old)',
      'table orders TTL on (new)',
    ]);
  });

  // During a transition, wanting the state it leads to is no change and passes. Wanting the
  // opposite has to wait until the transition ends.
  test.each([
    { status: 'ENABLING', enabled: true, expected: 'none' },
    { status: 'ENABLING', enabled: false, expected: /^Time to live is ENABLING. Wait/ },
    { status: 'DISABLING', enabled: false, expected: 'none' },
    { status: 'DISABLING', enabled: true, expected: /^Time to live is DISABLING. Wait/ },
  ] as const)('while time to live is $status, wanting it $enabled', ({ status, enabled, expected }) => {
    const timeToLive = { available: true, status, attributeName: 'expires' } as const;
    expect(problem({ timeToLive: { enabled, attributeName: 'expires' } }, { timeToLive })).toMatch(expected);
  });
});

// The table starts with the single tag "a". Setting it again only overwrites it, so 50 new tags
// make 51, and removing "a" in the same save brings that back to 50. "AWS:x" shows that the
// reserved prefix is matched without regard to case, and 129 characters is one more than a key may
// have.
test.each([
  { set: ['a'], remove: [], expected: 'none' },
  { set: ['b', 'b'], remove: [], expected: 'Tag "b" was set more than once. Tag keys must be unique.' },
  { set: ['a'], remove: ['a'], expected: 'Tag "a" cannot be removed and set in the same save.' },
  { set: [], remove: ['b'], expected: 'Tag "b" does not exist on this table.' },
  { set: ['AWS:x'], remove: [], expected: 'Tag key "AWS:x" uses the reserved aws: prefix.' },
  { set: ['x'.repeat(129)], remove: [], expected: `Tag key "${'x'.repeat(20)}…" is longer than 128 characters.` },
  { set: Array.from({ length: 50 }, (_, position) => `t${position}`), remove: ['a'], expected: 'none' },
  {
    set: Array.from({ length: 50 }, (_, position) => `t${position}`),
    remove: [],
    expected: 'A table can have at most 50 tags; this save would leave 51.',
  },
])('tags set and removed: $expected', ({ set, remove, expected }) => {
  const tags = { set: set.map(key => ({ key, value: 'new' })), remove };
  // `toBe` compares the whole message, so a change of wording in the planner breaks these cases.
  expect(problem({ tags }, { tags: { available: true, tags: [{ key: 'a', value: '1' }] } })).toBe(expected);
});

describe('the policy', () => {
  // The blank after the colon lets the layout test send the same document with other spacing.
  const resourcePolicy = { available: true, policy: '{"Statement": []}', revisionId: '7' } as const;

  test('another layout is no change, and deleting none is nothing', () => {
    expect(
      plan({ resourcePolicy: { policy: '{ "Statement":[] }', revisionId: '7' } }, { resourcePolicy }).labels,
    ).toEqual([]);
    // The default snapshot has no policy attached, so there is nothing to delete and nothing to
    // confirm.
    expect(plan({ resourcePolicy: { delete: true } })).toMatchObject({ labels: [], confirmations: [] });
  });

  test('replaces only the revision that the user saw', () => {
    // The text differs from the attached policy on purpose: an equal one would end the planning
    // before the revision is looked at.
    const seen = (revisionId?: string) => ({ resourcePolicy: { policy: '{"Statement": 1}', revisionId } });
    expect(plan(seen('7'), { resourcePolicy }).inputs).toMatchObject([{ ExpectedRevisionId: '7' }]);
    // With no policy on the table and no revision seen, the call must insist that there is still
    // none.
    expect(plan(seen()).inputs).toMatchObject([{ ExpectedRevisionId: 'NO_POLICY' }]);
    // Three ways to be out of date: an older revision, none seen although one is attached, and one
    // seen although none is attached.
    expect([problem(seen('6'), { resourcePolicy }), problem(seen(), { resourcePolicy }), problem(seen('7'))]).toEqual(
      Array(3).fill(expect.stringContaining('changed by someone else')),
    );
  });

  // The last two cases test the size in bytes, not characters. The JSON around the text takes 16
  // bytes and each é takes 2 in UTF-8, so 16 + 2 × 10,232 = 20,480 bytes, exactly 20 KB. One more
  // "x" is too much.
  test.each([
    { policy: ' ', expected: /^Enter a policy document/ },
    { policy: '[', expected: /^The policy is not valid JSON: / },
    { policy: '[]', expected: /must be a JSON object/ },
    { policy: '{}', expected: /must contain a Statement/ },
    { policy: `{"Statement":"${'é'.repeat(10_232)}"}`, expected: 'none' },
    { policy: `{"Statement":"${'é'.repeat(10_232)}x"}`, expected: /20 KB/ },
  ])('is checked before it is sent: $expected', ({ policy, expected }) => {
    // The revision matches the attached one, so a failure can only come from the text itself.
    expect(problem({ resourcePolicy: { policy, revisionId: '7' } }, { resourcePolicy })).toMatch(expected);
  });
});

describe('indexes', () => {
  test('an index is deleted before another takes its name', () => {
    // The index to delete appears under `indexes` and in the throughput list, since the planner
    // reads its item count from the first.
    const facts = {
      indexes: { global: [indexFacts('by-status')], local: [] },
      globalSecondaryIndexes: [index('by-status')],
    };
    const { labels, confirmations } = plan(
      { globalSecondaryIndexUpdates: { create: [newIndex()], delete: ['by-status'] } },
      facts,
    );
    // The other order would ask for a name that is still taken.
    expect(labels).toEqual(['delete GSI by-status', 'create GSI by-status']);
    // On an on-demand table the new index is confirmed by its projection, as there are no units to
    // show.
    expect(confirmations).toMatchObject([
      { kind: 'gsi-delete', previousValue: '1200 items' },
      { kind: 'gsi-create', field: 'Backfill', nextValue: 'KEYS_ONLY projection' },
    ]);
  });

  test('sends its own keys only, without blanks', () => {
    // The blank sort key has to vanish, leaving a single HASH key. Of the four projected
    // attributes two remain, after trimming, dropping the empty one and removing the duplicate.
    const draft = newIndex({
      partitionKey: { name: ' status ', type: 'S' },
      sortKey: { name: ' ', type: 'N' },
      projection: { type: 'INCLUDE', nonKeyAttributes: ['city', ' city ', '', 'mail'] },
      provisionedThroughput: { readCapacityUnits: 1, writeCapacityUnits: 2 },
    });
    // Planned for a provisioned table, because the units of the draft would otherwise be left out
    // of the input.
    expect(plan(creating(draft), { billingMode: 'PROVISIONED' }).inputs).toEqual([
      {
        TableName: 'orders',
        AttributeDefinitions: [{ AttributeName: 'status', AttributeType: 'S' }],
        GlobalSecondaryIndexUpdates: [
          {
            Create: {
              IndexName: 'by-status',
              KeySchema: [{ AttributeName: 'status', KeyType: 'HASH' }],
              Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes: ['city', 'mail'] },
              ProvisionedThroughput: { ReadCapacityUnits: 1, WriteCapacityUnits: 2 },
            },
          },
        ],
      },
    ]);
  });

  // A local index only, so that its name is taken while the count of global indexes starts at 0.
  const local = { indexes: { global: [], local: [indexFacts('by-age')] } };
  // Some cases need more than one draft: the second has to clash with the name or the attribute
  // type of the first, which the snapshot does not know yet. In the case of both keys, "status "
  // equals "status" once trimmed. The 21 drafts meet no existing global index, so the save would
  // leave 0 + 21.
  test.each([
    { fault: 'a name of two letters', drafts: [newIndex({ indexName: 'ab' })], expected: /must be 3-255 characters/ },
    { fault: 'the name of a local index', drafts: [newIndex({ indexName: 'by-age' })], expected: /already exists/ },
    { fault: 'one name twice', drafts: [newIndex(), newIndex()], expected: /already exists/ },
    {
      fault: 'a key of another type',
      drafts: [newIndex({ partitionKey: { name: 'id', type: 'N' } })],
      expected: /declares attribute "id" as N, but it is already defined as S/,
    },
    {
      fault: 'two types for one new attribute',
      drafts: [newIndex(), newIndex({ indexName: 'other', partitionKey: { name: 'status', type: 'N' } })],
      expected: /^Index other declares attribute "status" as N/,
    },
    {
      fault: 'one attribute for both keys',
      drafts: [newIndex({ sortKey: { name: 'status ', type: 'S' } })],
      expected: /cannot use "status" as both/,
    },
    { fault: 'nothing included', drafts: [newIndex({ projection: { type: 'INCLUDE' } })], expected: /at least one/ },
    {
      fault: 'too many indexes',
      drafts: Array.from({ length: 21 }, (_, position) => newIndex({ indexName: `index-${position}` })),
      expected: /would leave 21/,
    },
  ])('refuses $fault', ({ drafts, expected }) => {
    expect(problem(creating(...drafts), local)).toMatch(expected);
  });

  test('a local index stays', () => {
    const changes = { globalSecondaryIndexUpdates: { create: [], delete: ['by-age'] } };
    // The specific reason is expected, not the message for an index that does not exist.
    expect(problem(changes, local)).toMatch('LSIs cannot be deleted after the table is created');
  });
});

describe('replicas', () => {
  // A stream that satisfies the replicas, so that the cases below fail for their Region alone.
  const streams = { available: true, enabled: true, viewType: 'NEW_AND_OLD_IMAGES' } as const;
  const replicas = {
    available: true,
    region: 'eu-west-1',
    regionChoices: [],
    replicas: [{ regionName: 'eu-west-2', status: 'ACTIVE' }],
  } as const;
  // Adds one replica, and optionally deletes some in the same save.
  const adding = (region: string, deleted: string[] = []) => ({
    replicaUpdates: { create: [{ region }], delete: deleted },
  });

  // The table is in eu-west-1 and has a replica in eu-west-2. The blanks around eu-west-3 are
  // accepted because names are trimmed first. Adding eu-west-2 gives two different messages,
  // depending on whether the same save deletes it.
  test.each([
    { changes: adding(' eu-west-3 '), expected: 'none' },
    { changes: adding('eu-west-1'), expected: /own Region/ },
    { changes: adding('cn-north-1'), expected: /not a DynamoDB Region in this table's partition/ },
    { changes: adding('eu-west-2'), expected: /already has a replica/ },
    { changes: adding('eu-west-2', ['eu-west-2']), expected: /Save the deletion first/ },
    { changes: adding('', []), expected: /Select a Region/ },
  ])('$changes.replicaUpdates: $expected', ({ changes, expected }) => {
    // The arrays are written anew because `as const` made them readonly, which the snapshot type
    // does not accept.
    expect(
      problem(changes, { replicas: { ...replicas, replicas: [...replicas.replicas], regionChoices: [] }, streams }),
    ).toMatch(expected);
  });

  test('need a stream, which the same save may switch on', () => {
    // The default snapshot has no suitable stream, so the replica alone is refused.
    expect(problem(adding('eu-west-3'))).toMatch('Adding a replica requires DynamoDB Streams');
    const changes = { ...adding('eu-west-3'), streams: { enabled: true, viewType: 'NEW_AND_OLD_IMAGES' as const } };
    // The stream must come first in the plan, as the replica depends on it.
    expect(plan(changes).labels).toEqual(['table orders stream on (NEW_AND_OLD_IMAGES)', 'create replica eu-west-3']);
  });
});
