/*
 * Attaches the listeners for profiles, regions and connection settings to one set of channels.
 * Each factory runs once, here, and the listener it returns serves every later message on its
 * channel. All are added with on, so they serve messages of the kind 'send', and channels.dispose
 * takes them off again. Nothing is registered for the end of a page, so endPage leaves this group
 * as it is.
 */
import type { SendFunction } from '../../shared/protocol/messaging';
import { handleTestLocalDynamodbConnection } from '../connections/endpoints/handleTestLocalDynamodbConnection';
import { handleAddProfile } from '../connections/files/handleAddProfile';
import { handleIncludedProfiles } from '../connections/preferences/handleIncludedProfiles';
import {
  handleChangeExcludedRegions,
  handleOpenedRegionsChanged,
  handleRegionTablesRequest,
  handleSetLazyRegionLoading,
} from '../connections/regions/regionHandlers';
import {
  handleChangeCaPaths,
  handleDisableCrashAnalytics,
  handleMaxSockets,
  handleRejectUnauthorizedHttpsConnections,
  handleSetCustomConfigAndCredentialsPaths,
  handleSetProxy,
} from '../connections/settings/settingsHandlers';
import type { ProfileStore } from '../connections/store/ProfileStore';
import { handleReloadProfileCancel, handleReloadProfileRequest } from '../connections/store/reload/reloadHandlers';
import { handleProfilesRequest } from '../connections/summaries/handleProfilesRequest';
import type { ChannelHandlers } from './ChannelHandlers';

/** Profiles, their regions, and how AWS is reached. */
export function registerConnectionHandlers(channels: ChannelHandlers, send: SendFunction, store: ProfileStore): void {
  channels.on('ADD_PROFILE', handleAddProfile(send));
  channels.on('PROFILES_REQUEST', handleProfilesRequest(send, store));
  // The request and its cancel have only the store in common here, so both must get the same one
  // for a cancel to find the reload.
  channels.on('RELOAD_PROFILE_REQUEST', handleReloadProfileRequest(send, store));
  channels.on('RELOAD_PROFILE_CANCEL', handleReloadProfileCancel(store));
  // Gets no send of its own. In a browser session the store was itself built with that session's
  // send.
  channels.on('REGION_TABLES_REQUEST', handleRegionTablesRequest(store));
  channels.on('OPENED_REGIONS_CHANGED', handleOpenedRegionsChanged(send));
  channels.on('SET_LAZY_REGION_LOADING', handleSetLazyRegionLoading(send));
  channels.on('INCLUDED_PROFILES', handleIncludedProfiles(send));
  channels.on('CHANGE_EXCLUDED_REGIONS', handleChangeExcludedRegions(send));
  channels.on('TEST_LOCAL_DYNAMODB_CONNECTION', handleTestLocalDynamodbConnection(send));

  // The settings listeners from here on get send but no store, so a change does not reach this
  // store through them.
  channels.on('CHANGE_CA_PATHS', handleChangeCaPaths(send));
  channels.on('SET_PROXY', handleSetProxy(send));
  channels.on('MAX_SOCKETS', handleMaxSockets(send));
  channels.on('REJECT_UNAUTHORIZED_HTTPS_CONNECTIONS', handleRejectUnauthorizedHttpsConnections(send));
  channels.on('SET_CUSTOM_CONFIG_AND_CREDENTIALS_PATHS', handleSetCustomConfigAndCredentialsPaths(send));
  channels.on('DISABLE_CRASH_ANALYTICS', handleDisableCrashAnalytics(send));
}
