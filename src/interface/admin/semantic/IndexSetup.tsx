/*
 * Explains what has to be done in AWS before a table can be searched by meaning, and offers two
 * buttons that open documentation outside the app. It takes no props and holds no state; a guide
 * that fails to open is reported as a notification.
 */
import { platform } from '../../platform';
import { notifyError } from '../../state/Notifications';
import { Button, EmptyState, HelperText } from '../../ui';

// Pages that have stood there for years, and lead to the rest.
const SETUP_GUIDE = 'https://docs.aws.amazon.com/dynamodb/';
const PERMISSIONS_GUIDE = 'https://docs.aws.amazon.com/service-authorization/latest/reference/list_amazondynamodb.html';

/**
 * Shown as a numbered list, so the order matters: the index needs the embeddings, and the wait
 * needs the index. Each text is also its own React key, so no two may be the same.
 */
const STEPS = [
  'Generate embeddings for the items you want to search and save them as a list of numbers in a table attribute. Keep the model name, dimensions and normalization settings.',
  'On an on-demand table, create a DynamoDB vector index on that attribute with matching dimensions and a distance function. Choose the attributes to return and any partition or exact-match filter fields.',
  'Wait for the index to become active and finish backfilling. Your profile needs DescribeTable and SearchVectors access; text queries also need access to the matching Bedrock model.',
];

/** Leads to the first vector index of a table. */
export function IndexSetup() {
  // Calling this while rendering opens nothing; it only makes the click handler for one address.
  // The handler discards the promise, so the catch is the one place where a failure is reported.
  const open = (address: string) => () =>
    void platform.shell.openExternal(address).catch(error => notifyError(error, 'The guide could not be opened'));
  return (
    <div className="mx-auto flex max-w-160 flex-col gap-3">
      <EmptyState
        className="pb-2"
        title="No vector indexes yet"
        description="Set up this table for semantic search, then refresh its indexes here."
      />
      <ol className="flex list-decimal flex-col gap-2 pl-5 text-soft">
        {STEPS.map(step => (
          <li key={step}>{step}</li>
        ))}
      </ol>
      <HelperText>
        Sorvanta searches existing indexes. Index creation and embedding backfills are managed in AWS.
      </HelperText>
      <div className="flex flex-wrap gap-2">
        <Button onClick={open(SETUP_GUIDE)}>Open AWS setup guide</Button>
        <Button onClick={open(PERMISSIONS_GUIDE)}>View required permissions</Button>
      </div>
    </div>
  );
}
