/*
 * Sets up the store for the user's secrets and answers the pages' requests to read and write them.
 * The same store goes back to the caller, so that other code can encrypt with it too.
 */
import { join } from 'node:path';
import { openKeyValueStore } from '../backend/connections/settings/openKeyValueStore';
import { logger } from '../backend/logging/logger';
import type { ChannelRegistry } from '../shared/protocol/messaging';
import { keyFile, keyRing } from './desktop/services/secrets/keySources';
import { NamedSecrets } from './desktop/services/secrets/NamedSecrets';
import { SecretStore } from './desktop/services/secrets/SecretStore';

/** Keeps the user's secrets for the pages on these channels, and gives what encrypts them. */
export function keepSecrets(
  channels: Pick<ChannelRegistry, 'handle'>,
  { name, dataDirectory }: { name: string; dataDirectory: string },
): SecretStore {
  // The key sources are listed with the key ring first and the file in the data directory second.
  const store = new SecretStore([keyRing(name), keyFile(join(dataDirectory, 'secret.key'))], logger.warn);
  const secrets = new NamedSecrets(store, openKeyValueStore(join(dataDirectory, 'secrets')));
  channels.handle('READ_SECRET', (_event, request) => secrets.read(request));
  channels.handle('WRITE_SECRET', (_event, request) => secrets.write(request));
  return store;
}
