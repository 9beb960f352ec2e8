/*
 * Opens the selected table's page in the AWS Console, or warns when there is none to open. The
 * tab's path is split into profile, region and table name; the profile and region decide whether
 * the table is local, and the region alone picks the console's host.
 */
import { parseTablePath, type TableAddress } from '../../../../shared/text/tablePath';
import { platform } from '../../../platform';
import { notifyError, notifyWarning } from '../../../state/Notifications';
import { getSelectedTab, type TabsState } from '../../../state/tabs';

export function openTableInAwsConsole(state: TabsState): void {
  const table = parseTablePath(getSelectedTab(state)?.tablePath ?? '');
  if (!table.region || !table.tableName) {
    notifyWarning('Select a table first to open it in the AWS Console.');
  } else if (isLocal(table, state)) {
    notifyWarning('Tables on a local DynamoDB endpoint have no AWS Console page.');
  } else {
    platform.shell
      .openExternal(consoleAddress(table))
      .catch(error => notifyError(error, 'Could not open the AWS Console'));
  }
}

/**
 * Either sign is enough: a region that begins with "local" in upper or lower case, or a profile
 * with an endpoint of its own. For a profile that is not in the list, only the region counts.
 */
function isLocal({ profileName, region }: TableAddress, { profiles }: TabsState): boolean {
  const profile = profiles.find(({ name }) => name === profileName);
  return /^local/i.test(region) || Boolean(profile?.localEndpoint || profile?.endpointUrl);
}

/** Parts of AWS that are closed off from the others have consoles of their own. */
const CONSOLE_HOSTS: readonly [regionPrefix: string, host: string][] = [
  ['us-gov-', 'console.amazonaws-us-gov.com'],
  ['cn-', 'console.amazonaws.cn'],
  ['', 'console.aws.amazon.com'],
];

function consoleAddress({ region, tableName }: TableAddress): string {
  // The first matching prefix wins: "us-gov-west-1" begins with "us-gov-" and gets
  // console.amazonaws-us-gov.com.
  const [, host] = CONSOLE_HOSTS.find(([prefix]) => region.startsWith(prefix))!;
  return `https://${region}.${host}/dynamodb/home?region=${region}#tables:selected=${tableName};tab=overview`;
}
