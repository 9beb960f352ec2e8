import { localEndpointFromProfileName } from '../../../../shared/text/localEndpoint';
import { parseTablePath } from '../../../../shared/text/tablePath';
import type { Item } from '../../../../shared/values';
import { keyAttributeNames, type TabRecord } from '../../../state/tabs';
import { buildFetchParams } from '../../query/request/fetchParams';
import type { QueryState } from '../../types';
import { writeCode } from './writeCode';

/**
 * A program of its own that reads the items of the simple filters and hands them to the script. Fails with a sentence for
 * the user when the filters make no request.
 */
export function exportTerminalScript(tab: TabRecord, query: QueryState, script: string): string {
  const { operationType, params } = buildFetchParams(
    tab,
    query.filterExpressions,
    query.scanIndexForward,
    query.usedIndex,
  );
  const { profileName, region, tableName } = parseTablePath(tab.tablePath);
  const endpoint = localEndpointFromProfileName(profileName);
  const keys = keyAttributeNames(tab.schema);
  const runLine = endpoint
    ? `node script.js (targets the local endpoint ${endpoint}; DynamoDB Local accepts any credentials)`
    : `AWS_PROFILE=${JSON.stringify(profileName)} node script.js`;
  const fetchLine = script.includes('fetch(') ? 'const fetch = require("node-fetch")\n' : '';
  const options = endpoint ? { region, endpoint } : { region };
  return `// Run it using: ${runLine}
${fetchLine}const AWS = require("aws-sdk")

const db = new AWS.DynamoDB.DocumentClient(${writeCode(options)})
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
  const { Items } = await db.${operationType.toLowerCase()}(${writeCode({ ...params } as Item, '  ')}).promise()
  return transform(Items)
}

run()
  .then(result => {
    console.log(JSON.stringify(result, null, 2))
    process.exit(0)
  })
  .catch(error => console.error(error))
`;
}
