/** The text of a new terminal. */
export const FIRST_SCRIPT = `/**
 * Transforms the data returned by the query.
 * @param data Array of items returned from DynamoDB
 * @returns Array of items after modifications
 *
 * Also available:
 * - db: works like the DocumentClient of the AWS SDK, with get, put, update, delete, query, scan,
 *   batchGet, batchWrite, transactGet and transactWrite
 * - TableName, keys, pkName, skName
 * - keyOf(record): the key of a record
 */
function transform(data) {
  return []
}
`;

/**
 * One promise per record, so the result has an entry for each in the order of data. A refused
 * condition becomes an entry, while any other error rejects the whole run, though deletions that
 * went through stay. A record with website "" is falsy and is sent to the table, but there the
 * attribute exists, so the condition fails and the item is kept.
 */
const DELETE_WHERE = `// Deletes every record without a website
async function transform(data) {
  return Promise.all(
    data.map(async (record) => {
      const Key = keyOf(record)
      if (record.website) return { notDeleted: Key }
      // The table may know a website that the rows do not show
      const ConditionExpression = "attribute_not_exists(website)"
      try {
        await db.delete({ TableName, Key, ConditionExpression }).promise()
        return { deleted: Key }
      } catch (error) {
        if (error.code !== "ConditionalCheckFailedException") throw error
        return { notDeleted: Key }
      }
    }),
  )
}
`;

const COMPLEX_FILTER = `// Keeps the records with a valid email and a first name of 3 characters or more
function transform(data) {
  return data.filter(({ email, firstName }) => {
    const isEmail = /^[^\\s@]+@[^\\s@]+\\.[^\\s@]+$/.test(email)
    return isEmail && firstName?.length >= 3
  })
}
`;

/**
 * A filter callback cannot await, so the statuses are collected first and filtered afterwards. The
 * rows returned carry the added status, which replaces an attribute of that name. One fetch that
 * rejects fails the whole script.
 */
const ASYNC_FILTER = `// Keeps the records whose url can be opened
async function transform(data) {
  const records = await Promise.all(
    data.map(async (record) => {
      const response = await fetch(record.url)
      return { ...record, status: response.status }
    }),
  )
  return records.filter(({ status }) => status === 200)
}
`;

/**
 * The key name goes through #key because DynamoDB refuses reserved words written directly in an
 * expression. ALL_NEW makes the returned rows whole items, not just the new field.
 */
const ADD_ATTRIBUTE = `// Adds an attribute to every record, in the table too
async function transform(data) {
  return Promise.all(
    data.map(async (record) => {
      const Key = keyOf(record)
      const request = {
        TableName,
        Key,
        UpdateExpression: "SET newField = :value",
        // A record that was deleted since would come back with nothing else
        ConditionExpression: "attribute_exists(#key)",
        ExpressionAttributeNames: { "#key": pkName },
        ExpressionAttributeValues: { ":value": "1" },
        ReturnValues: "ALL_NEW",
      }
      try {
        return (await db.update(request).promise()).Attributes
      } catch (error) {
        if (error.code !== "ConditionalCheckFailedException") throw error
        return { notInTable: Key }
      }
    }),
  )
}
`;

/** The choices of "Load template" with the scripts that they load. The first one is no template. */
export const TERMINAL_TEMPLATES: readonly { value: string; label: string; text?: string }[] = [
  { value: '', label: 'Templates...' },
  ...Object.entries({
    'Delete where X': DELETE_WHERE,
    'Complex Filter': COMPLEX_FILTER,
    'Async Filter': ASYNC_FILTER,
    'Add new attribute to each item': ADD_ATTRIBUTE,
  }).map(([label, text]) => ({ value: label, label, text })),
];

/** Whether the user has typed nothing in it. */
export function isTemplate(script: string): boolean {
  // The comparison is exact, so a single added space counts as typed. The first choice has no
  // text, and undefined never equals a script.
  return script === FIRST_SCRIPT || TERMINAL_TEMPLATES.some(({ text }) => text === script);
}
