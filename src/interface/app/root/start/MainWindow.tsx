/*
 * Nests the providers of the main window around AppRoot. Their order matters: error modal, tabs
 * and item operations stand outside CrashBoundary, so trying again after a crash mounts only
 * ThemeProvider and AppRoot anew and keeps the rest.
 */
import { ErrorModalProvider } from '../../../state/errorModal';
import { ItemOperationsProvider } from '../../../state/operations';
import { TabsProvider } from '../../../state/tabs';
import { AppRoot } from '../AppRoot';
import { CrashBoundary } from './CrashBoundary';
import { ThemeProvider } from './ThemeProvider';
import { WindowFrame } from './WindowFrame';

export function MainWindow() {
  return (
    <WindowFrame>
      <ErrorModalProvider>
        <TabsProvider>
          <ItemOperationsProvider>
            <CrashBoundary>
              <ThemeProvider>
                <AppRoot />
              </ThemeProvider>
            </CrashBoundary>
          </ItemOperationsProvider>
        </TabsProvider>
      </ErrorModalProvider>
    </WindowFrame>
  );
}
