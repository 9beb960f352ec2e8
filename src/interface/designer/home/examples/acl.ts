/*
 * Describes a small access control model in which groups, privileges, roles and users share one
 * table. The key templates are ordinary quoted strings, so their `${...}` parts stay as text until
 * `buildExample` fills them from each item. The queries below use the filled-in values, for
 * example `ORG#harbour`, so a changed id in an item has to be changed in the queries too.
 */
import type { ExampleSource } from './buildExample';

/**
 * On GSI1 the partition `GROUP#night-shift` holds the group, its role and its user together, and
 * the start of the sort key tells them apart: `ROLE#` finds the role and `USER#` the user. A
 * privilege turns its key round there. Stored under `ROLE#dispatcher` with
 * `PRIVILEGE#cranes#assign`, it is found again under `RESOURCE#cranes` with
 * `ACTION#assign#dispatcher`.
 */
export const acl: ExampleSource = {
  name: 'ACL',
  dateLastModified: '2025-03-11T09:20:00.000Z',
  indexes: { primary: ['PK', 'SK'], GSI1: ['GSI1PK', 'GSI1SK'] },
  entities: {
    group: {
      keys: {
        PK: 'ORG#${organization}',
        SK: 'GROUP#${groupId}',
        GSI1PK: 'GROUP#${groupId}',
        GSI1SK: 'GROUP#${groupId}',
      },
      items: [{ organization: 'harbour', groupId: 'night-shift', title: 'Night shift', memberCount: 1 }],
    },
    privilege: {
      keys: {
        PK: 'ROLE#${roleId}',
        SK: 'PRIVILEGE#${resource}#${action}',
        GSI1PK: 'RESOURCE#${resource}',
        GSI1SK: 'ACTION#${action}#${roleId}',
      },
      items: [
        { roleId: 'dispatcher', resource: 'cranes', action: 'assign', isAllowed: true },
        { roleId: 'dispatcher', resource: 'invoices', action: 'read', isAllowed: false },
      ],
    },
    role: {
      keys: { PK: 'ROLE#${roleId}', SK: 'ROLE#${roleId}', GSI1PK: 'GROUP#${groupId}', GSI1SK: 'ROLE#${roleId}' },
      items: [{ roleId: 'dispatcher', groupId: 'night-shift', title: 'Dispatcher' }],
    },
    user: {
      keys: {
        PK: 'ORG#${organization}',
        SK: 'USER#${userId}',
        GSI1PK: 'GROUP#${groupId}',
        GSI1SK: 'USER#${userId}',
      },
      items: [
        {
          organization: 'harbour',
          userId: 'u-1001',
          groupId: 'night-shift',
          email: 'u-1001@example.com',
          active: true,
        },
      ],
    },
  },
  queries: {
    'Get user': { hash: 'ORG#harbour', sort: 'USER#u-1001' },
    'Get group': { hash: 'ORG#harbour', sort: 'GROUP#night-shift' },
    'Users of an organization': { hash: 'ORG#harbour', sort: 'USER#', isPrefix: true },
    'Active users of an organization': {
      hash: 'ORG#harbour',
      sort: 'USER#',
      isPrefix: true,
      filters: { active: 'true' },
    },
    'Privileges of a role': { hash: 'ROLE#dispatcher', sort: 'PRIVILEGE#', isPrefix: true },
    'Users in a group': { index: 'GSI1', hash: 'GROUP#night-shift', sort: 'USER#', isPrefix: true },
    'Roles of a group': { index: 'GSI1', hash: 'GROUP#night-shift', sort: 'ROLE#', isPrefix: true },
    'Who may use a resource': { index: 'GSI1', hash: 'RESOURCE#cranes', sort: 'ACTION#', isPrefix: true },
  },
};
