import { commandShortcut } from '../../utils/shortcuts';

/** Short facts about DynamoDB and the program. */
export const DYNAMODB_TIPS: readonly string[] = [
  'Writing code for DynamoDB? The document client of the AWS SDK takes and gives plain values, without the type marks of the low-level client.',
  'A transaction changes up to 100 distinct items, in one table or in several: all of them or none.',
  'The document client can write empty values as NULL: set its option convertEmptyValues.',
  `Press ${commandShortcut('UI/COMMANDER')} to open the command palette and control Sorvanta from the keyboard.`,
  'Backups cost the table no performance: they use none of its capacity.',
  'The operation builder writes the expressions of an Update operation for you.',
  'A backup holds the items, the indexes and the capacity of a table. Set up its alarms, tags and scaling policies again after you restore it.',
  'One batch write call takes up to 25 writes and up to 16 MB.',
  'Point-in-time recovery takes a table back to any second until about 5 minutes before now.',
  'An item holds 400 KB at most. Keep large binary objects in S3 and links to them in the table.',
  `Press ${commandShortcut('UI/COMMANDER')} and type a part of its name to find and open any table.`,
  'Light, dark, or as your system has it: the General settings switch the theme.',
  'Single-table design keeps several kinds of items in one table, so that one query can answer a whole question.',
];
