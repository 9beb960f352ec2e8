/*
 * Builds the text of a Node program around a script; nothing is run here. The request made from
 * the filters, the client options and the key names are written in as literals above and below the
 * script, which is inserted unchanged. The finished program reads page after page until no
 * `LastEvaluatedKey` comes back and then calls `transform`, which the script has to define.
 */
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { Item } from '../../../../shared/values';
import { clientOptionsLiteral, documentClientLiteral, runCommand } from '../../../codegen';
import { keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { requestForCode } from '../../query/run/requestForCode';
import type { QueryState } from '../../types';

interface ExportedQuery {
  tab: TabRecord;
  query: QueryState;
  /** Of the tab's profile. */
  endpoint: string | undefined;
}

/**
 * A program of its own that reads the items of the simple filters and hands them to the script. Fails with a sentence for
 * the user when the filters make no request.
 */
export function exportTerminalScript({ tab, query, endpoint }: ExportedQuery, script: string): string {
  // The lower-case form of `operationType` becomes the name of the client method that the program
  // calls, such as `scan`.
  const { operationType, params } = requestForCode(tab, query);
  const { profileName, region, tableName } = parseTablePath(tab.tablePath);
  // The program takes `pkName` and `skName` from here by position; with a single key `skName` is
  // undefined.
  const keys = keyAttributeNames(tab.schema);
  // Both names have to match what the template declares, `AWS` and `db`, since the literal may
  // refer to them.
  const request = documentClientLiteral({ ...params } as Item, { library: 'AWS.DynamoDB', client: 'db' });
  const fetchLine = script.includes('fetch(') ? 'const fetch = require("node-fetch")\n' : '';
  return `// Run it using: ${runCommand('node script.js', { profileName, endpoint })}
${fetchLine}const AWS = require("aws-sdk")

const db = new AWS.DynamoDB.DocumentClient(${clientOptionsLiteral(region, endpoint)})
const TableName = ${JSON.stringify(tableName)}
const keys = ${JSON.stringify(keys)}
const pkName = keys[0]
const skName = keys[1]
function keyOf(record) {
  return Object.fromEntries(keys.filter(name => name in record).map(name => [name, record[name]]))
}

${script}
;

async function run() {
  const request = ${request}
  const items = []
  do {
    const page = await db.${operationType.toLowerCase()}(request).promise()
    items.push(...page.Items)
    request.ExclusiveStartKey = page.LastEvaluatedKey
  } while (request.ExclusiveStartKey)
  return transform(items)
}

run()
  .then(result => {
    console.log(JSON.stringify(result, null, 2))
    process.exit(0)
  })
  .catch(error => console.error(error))
`;
}
