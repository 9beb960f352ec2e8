/** A value that DynamoDB cannot hold, or a text that is no value. The message is a whole sentence for the user. */
export class DynamoValueError extends Error {
  override name = 'DynamoValueError';
}
