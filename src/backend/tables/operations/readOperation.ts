import { type AnyNode, type Expression, parse } from 'acorn';
import type { Item } from '../../../shared/values';
import { ProgramReader } from './ProgramReader';

export interface WrittenOperation {
  method: 'update' | 'delete' | 'put';
  params: Item;
  /** Where the program itself would run. */
  region: string | undefined;
}

/** Each stands alone on a line, where the program has the outcome of its call. */
const MARKERS = [
  /^\s*\/\/ Operation Succeeded\s*$/m,
  /^\s*\/\/ Something went wrong, implement error handling here\s*$/m,
];

/**
 * Finds the one call of a program that the Operation Builder wrote. Nothing of the program is run. Fails with a sentence
 * for the user when it is any other program.
 */
export function readOperation(code: string): WrittenOperation {
  if (!MARKERS.every(marker => marker.test(code))) {
    throw new Error('The operation snippet is missing the result markers Sorvanta needs to collect the outcome.');
  }
  const program = parse(code, { ecmaVersion: 2023 });
  const reader = new ProgramReader(code);
  const [sdk, client, params, call, ...others] = program.body;
  if (!sdk || !client || !params || !call || others.length > 0) throw reader.refuse(others[0] ?? program);

  if (reader.textOf(constantOf(sdk, '{DynamoDB}', reader)) !== 'require("aws-sdk")') throw reader.refuse(sdk);
  return {
    region: readRegion(constantOf(client, 'dynamoDB', reader), reader),
    params: readRecord(constantOf(params, 'params', reader), reader),
    method: readMethod(call, reader),
  };
}

function constantOf(statement: AnyNode, name: string, reader: ProgramReader): Expression {
  if (statement.type === 'VariableDeclaration' && statement.kind === 'const') {
    const [constant, ...others] = statement.declarations;
    if (constant?.init && others.length === 0 && reader.textOf(constant.id) === name) return constant.init;
  }
  throw reader.refuse(statement);
}

function readRegion(client: Expression, reader: ProgramReader): string | undefined {
  const isClient = client.type === 'NewExpression' && reader.textOf(client.callee) === 'DynamoDB.DocumentClient';
  if (!isClient) throw reader.refuse(client);
  const [options] = client.arguments;
  const { region } = options ? readRecord(options, reader) : {};
  return typeof region === 'string' ? region : undefined;
}

/** A request: its own members may be records of items, whose attributes can have any name. */
function readRecord(node: AnyNode, reader: ProgramReader): Item {
  if (node.type !== 'ObjectExpression') throw reader.refuse(node);
  return reader.readMembers(node, member =>
    member.type === 'ObjectExpression' ? reader.readMembers(member) : reader.readValue(member),
  );
}

function readMethod(statement: AnyNode, reader: ProgramReader): WrittenOperation['method'] {
  const text = reader.textOf(statement);
  // What follows the call reports its outcome.
  const [, method] = /^dynamoDB\.(update|delete|put)\(params\)\.promise\(\)\.then\(/.exec(text) ?? [];
  if (statement.type !== 'ExpressionStatement' || !method) throw reader.refuse(statement);
  return method as WrittenOperation['method'];
}
