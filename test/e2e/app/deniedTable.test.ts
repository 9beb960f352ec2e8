/*
 * Checks that a refused scan is shown as a missing permission and not mistaken for an expired
 * sign-in. The profile uses single sign-on and has a valid cached token, while the fake AWS
 * refuses the scan with a message full of words that sound like signing in.
 */
import { createHash } from 'node:crypto';
import { DynamoDB } from '@aws-sdk/client-dynamodb';
import { expect, onTestFinished, test } from 'vitest';
import { createTable } from '../../support/createTable';
import { startFakeAws } from '../../support/fakeAws';
import { startProgram } from '../../support/program';

const region = 'eu-west-1';
const accountId = '444455556666';
const portal = 'https://company.test/start';

test('who may not read a table is told so, and not asked to sign in', async () => {
  const aws = await startFakeAws();
  onTestFinished(aws.close);
  // Keys of the same account that the profile below signs in to.
  const dynamo = new DynamoDB({ endpoint: aws.url, region, credentials: aws.issueKeys(accountId) });
  await createTable(dynamo, 'login-events');
  dynamo.destroy();
  // The role and the table are named as if this were about signing in.
  const role = `arn:aws:sts::${accountId}:assumed-role/AWSReservedSSO_reader/me`;
  const message = `User: ${role} is not authorized to perform: dynamodb:Scan on resource: arn:aws:dynamodb:${region}:${accountId}:table/login-events`;
  aws.script('Scan', { error: { code: 'AccessDeniedException', message } });

  // The AWS tools name this cache file after the SHA-1 of the start URL. With an expiry in 2100
  // the program counts as signed in.
  const cachedSignIn = createHash('sha1').update(portal).digest('hex');
  const { page, stop } = await startProgram({
    config: `
[profile company]
region = ${region}
sso_start_url = ${portal}
sso_region = ${region}
sso_account_id = ${accountId}
sso_role_name = reader
`,
    files: { [`.aws/sso/cache/${cachedSignIn}.json`]: '{"accessToken": "a", "expiresAt": "2100-01-01T00:00:00Z"}' },
    environment: aws.environment,
  });
  onTestFinished(stop);
  await page.getByRole('treeitem', { name: 'login-events' }).click();
  await page.getByText('is not authorized to perform: dynamodb:Scan').waitFor();
  expect(await page.getByRole('button', { name: 'Scan' }).isVisible()).toBe(true);
  // Checked after the refusal is on screen, when a wrong prompt would have had its chance to
  // appear.
  expect(await page.getByText(/session has expired|authentication required/i).count()).toBe(0);
});
