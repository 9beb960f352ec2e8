import { ErrorModalProvider } from '../../../state/errorModal';
import { TabsProvider } from '../../../state/tabs';
import { ItemOperationsProvider } from '../../operations';
import { AppRoot } from '../AppRoot';
import { ThemeProvider } from './ThemeProvider';
import { WindowFrame } from './WindowFrame';

export function MainWindow() {
  return (
    <WindowFrame>
      <ErrorModalProvider>
        <TabsProvider>
          <ItemOperationsProvider>
            <ThemeProvider>
              <AppRoot />
            </ThemeProvider>
          </ItemOperationsProvider>
        </TabsProvider>
      </ErrorModalProvider>
    </WindowFrame>
  );
}
