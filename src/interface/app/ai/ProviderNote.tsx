import { useContext } from 'react';
import { TabsContext } from '../../state/tabs';
import { Button, HelperText } from '../../ui';
import type { Provider } from './useCodeGeneration';

const LIMIT = 50;

interface ProviderNoteProps {
  provider: Provider;
  /** How often the program's own service was used lately; 0 when that is not known. */
  usage: number;
  hasKey: boolean;
}

/** What the use of a provider costs, and what it still needs. */
export function ProviderNote({ provider, usage, hasKey }: ProviderNoteProps) {
  const { dispatch } = useContext(TabsContext.storeContext);
  if (provider === 'sorvanta') {
    return (
      <HelperText>
        You can only generate {LIMIT} code snippets per 3 hours.
        {usage !== 0 && ` Current usage: ${usage} / ${LIMIT}`}
      </HelperText>
    );
  }
  return (
    <>
      <HelperText>
        Generating code with OpenAI API using the key provided in settings. You will be charged for each request
        according to OpenAI pricing.
      </HelperText>
      {!hasKey && (
        <p className="text-bar text-warn">
          OpenAI Key is not set yet. Set it in{' '}
          <Button
            variant="link"
            className="text-bar"
            onClick={() => dispatch({ type: 'OPEN_SETTINGS_SECTION', settingsSection: 'AI' })}
          >
            Settings first
          </Button>
          .
        </p>
      )}
    </>
  );
}
