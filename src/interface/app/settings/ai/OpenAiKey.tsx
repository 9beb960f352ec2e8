/*
 * Lets the user enter an OpenAI key and stores it with every edit, without a save button. The
 * stored key is read once on mount, and the field stays disabled until that read ends. Writes are
 * chained through lastWrite, and their outcome appears as a notice below the field, either as an
 * error or as a warning about storage.
 */
import { useEffect, useRef, useState } from 'react';
import { productServices } from '../../../../shared/productServices';
import { safeErrorMessage } from '../../../platform/safeErrors';
import { Input } from '../../../ui';
import { getSetting, setSetting } from '../../../utils/SettingsProvider';
import { SettingBlock } from '../parts/SettingBlock';

const INSTEAD = 'Use your own OpenAI API key instead of the Sorvanta API.';
const NEEDED = 'The OpenAI API writes the code, with a key of your own.';
const FALLBACK = 'The key could not be stored.';

export function OpenAiKey() {
  // Undefined means not read yet; an empty string means that there is no key, and enables the
  // field.
  const [key, setKey] = useState<string>();
  const [notice, setNotice] = useState<{ text: string; isError: boolean }>();
  // Tail of the chain of writes. A ref, because a change to it needs no render.
  const lastWrite = useRef<Promise<void>>(Promise.resolve());
  const showError = (error: unknown) => setNotice({ text: safeErrorMessage(error, FALLBACK), isError: true });

  useEffect(() => {
    getSetting('openaiApiKey').then(
      stored => setKey(stored ?? ''),
      error => {
        // A failed read still enables the field, so that a new key can be typed.
        setKey('');
        setNotice({ text: safeErrorMessage(error, 'The stored key cannot be read.'), isError: true });
      },
    );
  }, []);

  async function store(typed: string): Promise<void> {
    // Blank text is stored as undefined, not as an empty key; the field itself keeps what was
    // typed.
    const { isProtected, error } = await setSetting('openaiApiKey', typed.trim() || undefined);
    // An error goes first. Otherwise a protected or emptied key clears the notice, and what
    // remains is a key that is kept only for this session.
    if (error) showError(error);
    else if (isProtected || !typed) setNotice(undefined);
    else
      setNotice({ text: 'This system has no protected storage: the key lasts until Sorvanta ends.', isError: false });
  }
  // The field updates at once while the write waits its turn. The catch turns a failure into a
  // notice and leaves the chain resolved, so later edits are still written.
  function change(typed: string): void {
    setKey(typed);
    // One after the other, so that the last edit is the one that stays.
    lastWrite.current = lastWrite.current.then(() => store(typed)).catch(showError);
  }

  return (
    <SettingBlock title="OpenAI API Key" hint={productServices.codeCompletion ? INSTEAD : NEEDED}>
      <Input
        id="openaiApiKey"
        aria-label="OpenAI API key"
        type="password"
        // The key never stands there in the clear, so nothing reveals it.
        wrapperClassName="[&>button]:hidden"
        inputProps={{ autoComplete: 'off' }}
        isDisabled={key === undefined}
        value={key ?? ''}
        onChange={change}
        isInvalid={notice?.isError}
        hint={notice?.text}
      />
    </SettingBlock>
  );
}
