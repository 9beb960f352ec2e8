/*
 * Describes a bank with customers, accounts, transactions and purchases in one table with two
 * secondary indexes. `buildExample` fills the key templates from the items and turns the queries
 * into saved access patterns. Ids link the entities, so `c-204` and `a-1` must read the same in
 * the items and in the queries.
 */
import type { ExampleSource } from './buildExample';

/**
 * The GSI1 partition `ACCOUNT#a-1` holds the account itself and its three transactions. Their sort
 * keys begin with the kind, so the prefix `debit#` picks the debits of 3 and 7 February and passes
 * over the credit. The match depends on `kind` being written in lower case in both places. GSI2
 * keys are set for purchases alone.
 */
export const banking: ExampleSource = {
  name: 'Online Banking',
  dateLastModified: '2025-03-11T09:20:00.000Z',
  indexes: { primary: ['PK', 'SK'], GSI1: ['GSI1PK', 'GSI1SK'], GSI2: ['GSI2PK', 'GSI2SK'] },
  entities: {
    customer: {
      keys: { PK: 'CUSTOMER#${customerId}', SK: 'PROFILE', GSI1PK: 'EMAIL#${email}', GSI1SK: 'CUSTOMER#${customerId}' },
      items: [
        { customerId: 'c-204', email: 'c-204@example.com', address: { street: '4 Mill Lane', city: 'Northfield' } },
      ],
    },
    account: {
      keys: {
        PK: 'CUSTOMER#${customerId}',
        SK: 'ACCOUNT#${accountId}',
        GSI1PK: 'ACCOUNT#${accountId}',
        GSI1SK: 'ACCOUNT',
      },
      items: [
        { customerId: 'c-204', accountId: 'a-1', kind: 'checking', balance: 1840.5, isOpen: true },
        { customerId: 'c-204', accountId: 'a-2', kind: 'savings', balance: 12_000, isOpen: true },
      ],
    },
    transaction: {
      keys: {
        PK: 'ACCOUNT#${accountId}',
        SK: 'TRANSACTION#${bookedAt}',
        GSI1PK: 'ACCOUNT#${accountId}',
        GSI1SK: '${kind}#${bookedAt}',
      },
      items: [
        { accountId: 'a-1', bookedAt: '2025-02-01T08:00:00Z', kind: 'credit', amount: 2400 },
        { accountId: 'a-1', bookedAt: '2025-02-03T17:12:00Z', kind: 'debit', amount: 61.2 },
        { accountId: 'a-1', bookedAt: '2025-02-07T11:45:00Z', kind: 'debit', amount: 500 },
        { accountId: 'a-2', bookedAt: '2025-02-07T11:45:01Z', kind: 'credit', amount: 500 },
      ],
    },
    purchase: {
      keys: {
        PK: 'CUSTOMER#${customerId}',
        SK: 'PURCHASE#${purchaseId}',
        GSI2PK: 'MERCHANT#${merchant}',
        GSI2SK: 'PURCHASE#${purchaseId}',
      },
      items: [{ customerId: 'c-204', purchaseId: 'p-77', merchant: 'Corner Books', amount: 61.2 }],
    },
  },
  queries: {
    'Accounts of a customer': { hash: 'CUSTOMER#c-204', sort: 'ACCOUNT#', isPrefix: true },
    'Debits of an account': { index: 'GSI1', hash: 'ACCOUNT#a-1', sort: 'debit#', isPrefix: true },
  },
};
