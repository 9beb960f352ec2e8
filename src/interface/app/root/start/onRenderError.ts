import { redactForPage } from '../../../platform/redactForPage';
import { getSetting } from '../../../utils/SettingsProvider';
import { crashReporter } from './crashReporter';

/** Hears of every failure to draw a part of the page. Logs and reports it, unless the user wants no reports. */
export function onRenderError(
  error: unknown,
  { componentStack }: { componentStack?: string | null | undefined },
): void {
  console.error('Unhandled render error', error, componentStack);
  if (getSetting('disableCrashAnalytics')) return;
  try {
    crashReporter.captureException(withoutSecrets(error));
  } catch (failure) {
    console.warn('The crash could not be reported', failure);
  }
}

/** An error's texts may quote what the user was working on. */
function withoutSecrets(error: unknown): Error {
  const { name, message, stack } = error instanceof Error ? error : new Error(redactForPage(error));
  const safe = new Error(redactForPage(message));
  safe.name = redactForPage(name);
  safe.stack = redactForPage(stack);
  return safe;
}
