/*
 * Compares the results of endpoint discovery with the endpoints in the settings and warns once for
 * each failed result that matches one.
 */
import { redactForPage } from '../../../platform/redactForPage';
import { notifyWarning } from '../../../state/Notifications';
import { getSetting } from '../../../utils/SettingsProvider';
import { useIpcListener } from '../../../utils/useIpcListener';
import { textsOf } from '../textsOf';
import { endpointMatchKey } from './endpointMatchKey';

/** Warns of each endpoint that the user configured and that does not answer. Others were only looked for. */
export function useLocalEndpointAlerts(): void {
  useIpcListener('LOCAL_DYNAMODB_DISCOVERY_RESULT', ({ results }) => {
    const configured = new Set(textsOf(getSetting('localEndpoints')).map(endpointMatchKey));
    for (const result of results) {
      if (result.ok || !configured.has(endpointMatchKey(result.endpoint))) continue;
      const message = result.message || 'the connection test failed.';
      notifyWarning(
        redactForPage(
          `Configured DynamoDB endpoint ${result.endpoint} is unavailable: ${message} Check Offline Settings.`,
        ),
      );
    }
  });
}
