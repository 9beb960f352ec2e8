/*
 * Builds a forum model of three separate tables, in contrast to the single-table examples. A
 * thread refers to its forum by name, and a reply refers to its thread by an id made of forum name
 * and subject. These links and the counts are written by hand, so the lists must be changed
 * together.
 */
import { awsModel, dynamoItems, type PlainItem } from './awsModel';
import { keyAttributes, nonKeyAttributes } from './buildExample';

/**
 * Forum name, category and number of threads. The 2 stands for the two entries of `threads`.
 */
const topics = [
  ['Amazon DynamoDB', 'Databases', 2],
  ['Amazon S3', 'Storage', 0],
  ['Amazon EC2', 'Compute', 0],
  ['AWS Lambda', 'Compute', 0],
  ['Amazon SQS', 'Messaging', 0],
  ['Amazon RDS', 'Databases', 0],
  ['AWS CloudFormation', 'Management', 0],
  ['Amazon CloudWatch', 'Management', 0],
] as const;

const forums = topics.map(([ForumName, Category, Threads]) => ({ ForumName, Category, Threads, Views: Threads * 40 }));

const threads = [
  { ForumName: 'Amazon DynamoDB', Subject: 'Choosing a sort key', Message: 'How do you name yours?', Replies: 3 },
  { ForumName: 'Amazon DynamoDB', Subject: 'On-demand tables', Message: 'When do they pay off?', Replies: 1 },
];

/**
 * The id joins both key parts of a thread, as in `Amazon DynamoDB#On-demand tables`. `Replies` in
 * `threads` has to match the rows here, three and one.
 */
const replies = [
  ['Choosing a sort key', '2020-02-11T08:10:00Z', 'We begin with the entity.', 'User A'],
  ['Choosing a sort key', '2020-02-11T09:32:00Z', 'A date at the end helps to sort.', 'User B'],
  ['Choosing a sort key', '2020-02-12T14:01:00Z', 'Thank you both!', 'User C'],
  ['On-demand tables', '2020-03-02T19:45:00Z', 'With traffic that comes in bursts.', 'User A'],
].map(([subject, ReplyDateTime, Message, PostedBy]) => ({
  Id: `Amazon DynamoDB#${subject}`,
  ReplyDateTime: ReplyDateTime!,
  Message: Message!,
  PostedBy: PostedBy!,
}));

/**
 * The order of the tables matters to the test of the examples, which expects the import to open
 * `Forum` with its eight items.
 */
export const discussionForum = awsModel(
  'AWS Discussion Forum Data Model',
  'Customers discuss products in forums. A forum has threads, a thread begins with a message and has replies.',
  [
    table('Forum', ['ForumName'], forums),
    table('Thread', ['ForumName', 'Subject'], threads),
    {
      ...table('Reply', ['Id', 'ReplyDateTime'], replies),
      GlobalSecondaryIndexes: [
        {
          IndexName: 'PostedBy-Message-Index',
          KeyAttributes: keyAttributes(['PostedBy', 'Message']),
          Projection: { ProjectionType: 'ALL' },
        },
      ],
    },
  ],
);

function table(TableName: string, key: readonly [string, string?], items: readonly PlainItem[]) {
  const TableData = dynamoItems(items);
  return {
    TableName,
    KeyAttributes: keyAttributes(key),
    NonKeyAttributes: nonKeyAttributes(TableData, key),
    TableData,
  };
}
