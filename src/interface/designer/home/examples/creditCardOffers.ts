/*
 * Generates the items of a credit card offer model from short lists and sorts them into four
 * facets of one table. Accounts and offers come first, because the links between them and the
 * items of the offers are derived from those. The facets carry the items, 48 in all, while the
 * `TableData` of the table itself stays empty. `awsModel` then adds the metadata and the capacity
 * settings.
 */
import { awsModel, dynamoItems, type PlainItem } from './awsModel';
import { keyAttributes, nonKeyAttributes } from './buildExample';

const accountIds = ['A-101', 'A-102', 'A-103', 'A-104', 'A-105', 'A-106', 'A-107'];
const titles = ['Travel points', 'Fuel refund', 'Book voucher', 'Cinema nights', 'Garden weeks', 'Winter tyres'];
/**
 * The position in this list also picks the season, so pending offers come from the first season
 * and active ones from the second.
 */
const states = ['PENDING', 'ACTIVE'];

/**
 * The remainder spreads the seven accounts over three index partitions: `INDEX#0` gets three of
 * them, the other two get two each.
 */
const accounts = accountIds.map((AccountId, position) => ({
  PK: `ACCT#${AccountId}`,
  SK: `ACCT#${AccountId}`,
  AccountIndexId: `INDEX#${position % 3}`,
  AccountId,
  AccountState: 'OPEN',
  CreditLimit: 1000 * (position + 1),
}));

/** Each title is offered in two seasons. */
const offers = [1, 2].flatMap(season =>
  titles.map((OfferTitle, position) => {
    // Gives `O-101` to `O-106` in the first season and `O-201` to `O-206` in the second.
    const OfferId = `O-${season}0${position + 1}`;
    return {
      PK: `OFFER#${OfferId}`,
      SK: `OFFER#${OfferId}`,
      GSI1SK: `SEASON#${season}`,
      OfferId,
      OfferTitle,
      OfferType: position % 2 ? 'CASHBACK' : 'POINTS',
      ExpirationDate: `2021-0${season * 4}-30`,
    };
  }),
);

/** Every account has an offer of either season. */
const accountOffers = accountIds.flatMap((AccountId, position) =>
  states.map((OfferState, season) => {
    // Here `season` counts from 0, unlike in `offers`. Account `A-103` at position 2 gets entries
    // 2 and 8, which are `O-103` and `O-203`. The remainder brings the seventh account back to the
    // first title.
    const { OfferId, OfferTitle } = offers[season * titles.length + (position % titles.length)]!;
    return {
      PK: `ACCT#${AccountId}`,
      SK: `OFFER#${OfferId}`,
      GSI1SK: `STATE#${OfferState}#${OfferId}`,
      AccountId,
      OfferId,
      OfferTitle,
      OfferState,
    };
  }),
);

/** Three items in each of the first five offers. */
const offerItems = offers.slice(0, 5).flatMap(({ OfferId }) =>
  [1, 2, 3].map(number => ({
    PK: `OFFER#${OfferId}`,
    SK: `ITEM#${number}`,
    GSI1SK: `ITEM#${number}`,
    OfferId,
    ItemId: `I-${number}`,
    MerchantName: `Merchant ${number}`,
    Discount: number * 5,
  })),
);

/**
 * Has to stand above `facets`, because `facet` reads it while that list is being built.
 */
const KEY = ['PK', 'SK'] as const;
const facets = [
  facet('Accounts', accounts),
  facet('Offers', offers),
  facet('AccountOffers', accountOffers),
  facet('OfferItems', offerItems),
];

export const creditCardOffers = awsModel(
  'Credit Card Offers Data Model',
  'A bank makes offers to the holders of its credit cards. An offer has items, and an account accepts or declines it.',
  [
    {
      TableName: 'CreditCardOffers',
      KeyAttributes: keyAttributes(KEY),
      NonKeyAttributes: nonKeyAttributes(
        facets.flatMap(({ TableData }) => TableData),
        KEY,
      ),
      TableFacets: facets,
      GlobalSecondaryIndexes: [
        index(
          'AccountIndex',
          ['AccountIndexId'],
          ['AccountId', 'AccountState', 'CreditLimit', 'OfferId', 'OfferState'],
        ),
        index(
          'GSI1',
          ['PK', 'GSI1SK'],
          ['OfferId', 'OfferTitle', 'OfferType', 'OfferState', 'ExpirationDate', 'ItemId', 'MerchantName'],
        ),
      ],
      TableData: [],
    },
  ],
);

/**
 * Names the attributes without their types, which are given once in the `NonKeyAttributes` of the
 * table.
 */
function facet(FacetName: string, items: readonly PlainItem[]) {
  const TableData = dynamoItems(items);
  return {
    FacetName,
    KeyAttributeAlias: { PartitionKeyAlias: 'PK', SortKeyAlias: 'SK' },
    TableData,
    NonKeyAttributes: nonKeyAttributes(TableData, KEY).map(({ AttributeName }) => AttributeName),
    DataAccess: { MySql: {} },
  };
}

/**
 * With `INCLUDE`, an attribute that is not listed here is missing from the index, apart from the
 * keys.
 */
function index(IndexName: string, key: readonly [string, string?], NonKeyAttributes: readonly string[]) {
  return { IndexName, KeyAttributes: keyAttributes(key), Projection: { ProjectionType: 'INCLUDE', NonKeyAttributes } };
}
