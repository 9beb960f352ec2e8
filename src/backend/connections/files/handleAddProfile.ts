/*
 * Answers a request to add a profile: it takes the name from the payload, has the sections built
 * and written to the configured AWS files, and reports the outcome in one ADD_PROFILE_RESULT.
 */
import type { Listener, SendFunction } from '../../../shared/protocol/messaging';
import { logger } from '../../logging/logger';
import { errorMessageOf } from '../errors/thrownValue';
import { membersOf, textOf } from '../foreignData';
import { configuredAwsFilePaths } from './awsFilePaths';
import { profileSectionsOf } from './profileSectionsOf';
import { writeProfileSections } from './writeProfileSections';

/** Adds a profile to the AWS files, where other tools find it too, and has the page load all profiles again. */
export function handleAddProfile(send: SendFunction): Listener<'ADD_PROFILE'> {
  return async (_event, payload: unknown) => {
    const { name: givenName, type } = membersOf(payload);
    const name = textOf(givenName)?.trim() ?? '';
    // Only name and type are logged, because the payload can also carry the secret key.
    logger.info('ADD_PROFILE', { name, type });
    if (!name) {
      send('ADD_PROFILE_RESULT', { ok: false, name, message: 'A profile name is required.' });
      return;
    }
    try {
      // Finding the paths stands inside the try, so that a failure there also reaches the page as
      // a result.
      const paths = await configuredAwsFilePaths();
      logger.info('Adding profile to', paths.credentials.displayPath, paths.config.displayPath);
      const written = writeProfileSections(profileSectionsOf(payload), paths);
      send('ADD_PROFILE_RESULT', { ok: true, name, written });
      // Follows the result and is sent only when the write succeeded.
      send('UI/RELOAD_PROFILES');
    } catch (failure) {
      const reason = errorMessageOf(failure);
      logger.error('Failed to add profile', name, reason);
      const message = `Could not write the AWS profile ${name}: ${reason}`;
      send('ADD_PROFILE_RESULT', { ok: false, name, message });
    }
  };
}
