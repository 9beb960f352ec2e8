/*
 * Keeps the state of a code request and turns it into a call to the chosen provider. `generate`
 * builds the request through `createRequest`, sends it and stores either the code or an error. The
 * own service gets the sentence and the schema separately, while OpenAI gets one finished prompt
 * and the user's key. A failure leaves the earlier response alone, so edits to it survive.
 */
import { useEffect, useState } from 'react';
import { productServices } from '../../../shared/productServices';
import type { CodeCompletionRequest } from '../../../shared/protocol/codeCompletion';
import { parseTablePath } from '../../../shared/text/tablePath';
import { platform } from '../../platform';
import { safeErrorMessage } from '../../platform/safeErrors';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { useStoreSelector } from '../../utils/createReducerContext';
import { getSetting } from '../../utils/SettingsProvider';
import { useDraft } from '../../utils/useDraft';
import { fillPrompt, type Language } from './prompt';

export type Provider = CodeCompletionRequest['provider'];

/** The program's own service comes first, where there is one. */
export const providers: readonly { value: Provider; label: string }[] = [
  ...(productServices.codeCompletion ? [{ value: 'sorvanta', label: 'Sorvanta API' } as const] : []),
  { value: 'openai', label: 'OpenAI' },
];

const KEY_MISSING = 'OpenAI Key is missing! Please add it in';

/** What the user asks for, and the code that came for it. */
export function useCodeGeneration({ key: tabKey, tablePath, schema }: TabRecord) {
  const [text, setText] = useDraft(`code request of ${tabKey}`, () => '');
  const [language, setLanguage] = useState<Language>('Typescript');
  // OpenAI is in the list unconditionally, so there is a first entry in every case.
  const [provider, setProvider] = useState(providers[0]!.value);
  const [response, setResponse] = useState('');
  const [error, setError] = useState('');
  const [isLoading, setLoading] = useState(false);
  const [usage, setUsage] = useState(0);
  // Serves the display only; the request reads the key again.
  const [hasKey, setHasKey] = useState(false);

  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tabKey);
  useEffect(() => {
    // The key may have been entered in another tab.
    if (provider !== 'openai' || !isSelected) return;
    // Only whether there is a key goes into state, not the key itself.
    getSetting('openaiApiKey').then(
      key => setHasKey(key !== undefined),
      failure => setError(safeErrorMessage(failure)),
    );
  }, [provider, isSelected]);

  async function createRequest(): Promise<CodeCompletionRequest> {
    const schemaText = JSON.stringify(schema);
    if (provider === 'sorvanta') {
      const { region, profileName } = parseTablePath(tablePath);
      // `Count them` for the default profile becomes `Count them. Use eu-west-1 as region. Use
      // default as profile.`
      const request = `${text}. Use ${region} as region. Use ${profileName} as profile.`;
      return { provider, language, text: request, schema: schemaText };
    }
    // Read anew because `hasKey` is refreshed only when the tab or the provider is selected, and
    // the Enter key gets here without looking at it.
    const apiKey = await getSetting('openaiApiKey');
    if (!apiKey) throw new Error(KEY_MISSING);
    return { provider, prompt: fillPrompt(schemaText, language, text), apiKey };
  }

  async function generate(): Promise<void> {
    if (isLoading) return;
    setLoading(true);
    setError('');
    try {
      // The request is built inside the `try`, so a missing key is shown like any other failure
      // and `finally` still ends the loading state.
      const reply = await platform.channelClient.invoke('CODE_COMPLETION_REQUEST', await createRequest());
      if (reply.error !== undefined) {
        setError(reply.error);
      } else {
        setResponse(reply.code);
        // A reply without a budget gives 0, which the note under the form takes as not known.
        setUsage(reply.budget ?? 0);
      }
    } catch (failure) {
      setError(safeErrorMessage(failure, 'Something went wrong'));
    } finally {
      setLoading(false);
    }
  }

  return {
    ...{ text, setText, language, setLanguage, provider, setProvider, response, setResponse },
    ...{ error, isLoading, usage, hasKey, generate },
  };
}
