import { join } from 'node:path';
import { dataDirectory } from './dataDirectory';
import { type KeyValueStore, openKeyValueStore } from './openKeyValueStore';

/** The settings of the backend. They have a directory of their own, so that a reset removes nothing else. */
export const settingsStore: KeyValueStore = openKeyValueStore(() => join(dataDirectory(), 'settings'));
