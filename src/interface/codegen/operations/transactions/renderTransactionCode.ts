/*
 * Writes a checked transaction as a Node.js program for the DocumentClient, or two comment lines
 * with the error when there are no prepared items. The actions are first turned into code values,
 * then into a literal, and are placed beside the key names and the permitted action names. The
 * program carries its own validation, which runs before the request, so that edits made to the
 * actions later are checked as well.
 */
import { TRANSACTION_KINDS, type TransactAction, type TransactionType } from '../../../../shared/text/transactItems';
import { type Item, type LosslessValue, mapMembersOf } from '../../../../shared/values';
import { clientOptionsLiteral } from '../../literals/clientOptionsLiteral';
import { commentText } from '../../literals/commentText';
import { memberName } from '../../literals/documentClientLiteral';
import { quoteForTarget } from '../../literals/escapeForTarget';
import { runCommand } from '../../literals/runCommand';
import { joinLines } from '../../snippets/templates/joinLines';
import { javaScriptLiteral } from '../programs/literals';
import type { ProgramPlace } from '../programs/ProgramPlace';
import { blockComment } from '../programs/renderJavaScriptOperation';
import { type CodeData, mapMembers, toCodeValue } from '../request/CodeValue';
import type { TransactionCheck } from './validateTransaction';
import { validationCode } from './validationCode';

/** The transaction as a program of its own; without one, what is wrong with it. */
export function renderTransactionCode(
  type: TransactionType,
  { preparedItems, error = 'Invalid transaction.' }: TransactionCheck,
  keyNames: readonly string[],
  place: ProgramPlace,
): string {
  if (!preparedItems) {
    return joinLines('// Fix the transaction input before generating code.', `// ${commentText(error)}`, '');
  }
  const { name, actions } = TRANSACTION_KINDS[type];
  // The order and the names matter: validationCode reads keyNames and supportedActions as
  // constants of the program, so both must be set before validateTransaction is called. The type
  // doubles as the name of the client method, as in .transactWrite({ TransactItems }).
  return joinLines(
    blockComment([
      `DynamoDB ${name}.`,
      'Supports 1–100 actions on distinct items. DynamoDB also enforces',
      'a 4 MB aggregate transaction size and a 400 KB maximum item size.',
    ]),
    'const { DynamoDB } = require("aws-sdk");',
    `// ${runNote(place)}`,
    `const dynamoDB = new DynamoDB.DocumentClient(${clientOptionsLiteral(place.region, place.endpoint)});`,
    '',
    `const TransactItems = ${javaScriptLiteral(preparedItems.map(toActionCode), '', jsonName)};`,
    `const keyNames = ${JSON.stringify(keyNames)};`,
    `const supportedActions = ${JSON.stringify(actions)};`,
    '',
    validationCode,
    '',
    'validateTransaction(TransactItems);',
    '',
    'dynamoDB',
    `  .${type}({ TransactItems })`,
    '  .promise()',
    '  .then((response) => console.log("Transaction succeeded:", response))',
    '  .catch((error) => console.error("Transaction failed:", error));',
    '',
  );
}

/** The members that hold records of values. Such a record is never a value itself, whatever it looks like. */
const RECORDS_OF_VALUES = ['Item', 'Key', 'ExpressionAttributeValues'];

/**
 * Goes two levels down. In { Put: { TableName: 't', Item: { id: 'a' } } } the outer step enters
 * Put, TableName is converted whole, and Item has each member converted by itself. A listed member
 * that is no map is converted whole as well.
 */
function toActionCode(action: TransactAction): CodeData {
  return mapMembers(action, operation =>
    mapMembers(operation, (member: LosslessValue, name) =>
      RECORDS_OF_VALUES.includes(name) && mapMembersOf(member)
        ? mapMembers(member as Item, toCodeValue)
        : toCodeValue(member),
    ),
  );
}

/**
 * In a JavaScript object literal a plain or quoted __proto__ key sets the prototype instead of
 * adding a member, so that name is written another way.
 */
function jsonName(name: string): string {
  return name === '__proto__' ? memberName(name) : quoteForTarget('js', name);
}

/**
 * The credential chain is mentioned only when the place has no endpoint of its own.
 */
function runNote(place: ProgramPlace): string {
  const command = runCommand('node transaction.js', place);
  return place.endpoint
    ? `Run with: ${command}.`
    : `Run with ${command}, or provide credentials through the standard AWS credential chain.`;
}
