/*
 * Shows the form for a code request, the code that came back and the controls to run it.
 * `useCodeGeneration` holds the request and the response, `useCodeRun` holds the run, and this
 * component joins them: the response, with the user's edits, is what gets run. Each of the two
 * activities locks the controls that would start the other. A separate notice asks for consent
 * over the selected tab.
 */
import Sparkles from 'lucide-react/icons/sparkles';
import Square from 'lucide-react/icons/square';
import { useContext, useState } from 'react';
import { type TabRecord, TabsContext } from '../../state/tabs';
import { Button, Callout, CodeEditor, Heading, Input, NativeSelect, PanelFrame, Spinner } from '../../ui';
import { useStoreSelector } from '../../utils/createReducerContext';
import { getSetting, setSetting } from '../../utils/SettingsProvider';
import { AICodegenConsentModal } from './AICodegenConsentModal';
import { GeneratedCodeRunButton } from './GeneratedCodeRunButton';
import { ProviderNote } from './ProviderNote';
import { languages } from './prompt';
import { providers, useCodeGeneration } from './useCodeGeneration';
import { useCodeRun } from './useCodeRun';

/** Has a service write code for the tab's table, from a sentence of the user. */
export function AICodegen({ tab }: { tab: TabRecord }) {
  const generation = useCodeGeneration(tab);
  const { text, language, provider, response, error, isLoading, hasKey } = generation;
  const execution = useCodeRun(tab.tablePath);
  // Locks the Enter key and both selects. The buttons check the two states themselves, since
  // Generate shows its own loading state and Run gives way to Stop.
  const isBusy = isLoading || execution.isRunning;
  // There is one callout for both: an error of the request hides one of the run until the next
  // request clears it.
  const problem = error || execution.error;
  // A response of two characters, such as `{}`, appears in the editor, which needs more than one,
  // but gets no Run button, which needs more than two.
  const canRun = language === 'Javascript' && response.length > 2;

  // The editor further down takes a plain language name, so `Python (boto3)` loses everything from
  // the bracket on, then the space, and becomes `python`.
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3 p-4">
      <ConsentNotice tabKey={tab.key} />
      <Heading>Sorvanta AI</Heading>
      <div className="flex gap-2">
        <Input
          aria-label="What the code should do"
          className="flex-1"
          placeholder="What would you like to achieve. Example: `Update createdAt attribute on all items to current date`"
          value={text}
          onChange={generation.setText}
          inputProps={{
            readOnly: isLoading,
            onKeyDown: event => {
              // Enter bypasses the disabled state of the button, hence the check for a busy form.
              // A missing OpenAI key is not looked at here: the request then fails with a message
              // of its own.
              if (event.key === 'Enter' && !isBusy) void generation.generate();
            },
          }}
        />
        <Button
          variant="accent"
          icon={Sparkles}
          isDisabled={execution.isRunning || (provider === 'openai' && !hasKey)}
          isLoading={isLoading}
          onClick={() => void generation.generate()}
        >
          Generate
        </Button>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <NativeSelect
          aria-label="Language"
          options={languages}
          value={language}
          onChange={generation.setLanguage}
          isDisabled={isBusy}
        />
        {providers.length > 1 && (
          <NativeSelect
            aria-label="AI provider"
            options={providers}
            value={provider}
            onChange={generation.setProvider}
            isDisabled={isBusy}
          />
        )}
        {execution.isRunning && (
          <>
            <Spinner label="Running..." />
            <Button icon={Square} onClick={execution.stop}>
              Stop
            </Button>
          </>
        )}
        {canRun && !execution.isRunning && (
          <GeneratedCodeRunButton isLoading={isLoading} onRun={() => void execution.run(response)} />
        )}
      </div>
      <div className="flex flex-col gap-1">
        <ProviderNote provider={provider} usage={generation.usage} hasKey={hasKey} />
      </div>
      {isLoading && <Spinner label="Writing code..." />}
      {problem && (
        <Callout tone="danger" role="alert">
          {problem}
        </Callout>
      )}
      {/* The user may have worked on it: it stays when the next request fails. */}
      {!isLoading && response.length > 1 && (
        <PanelFrame className="min-h-40 flex-1">
          <CodeEditor
            aria-label="Generated code"
            language={language.replace(/\(.*/, '').trim().toLowerCase()}
            value={response}
            onChange={generation.setResponse}
          />
        </PanelFrame>
      )}
    </div>
  );
}

/** Asks once, in front of the tab that it is about. */
function ConsentNotice({ tabKey }: { tabKey: string }) {
  const { dispatch } = useContext(TabsContext.storeContext);
  // A tab in the background must not put its question in front of another one.
  const isSelected = useStoreSelector(TabsContext, state => state.selectedTabKey === tabKey);
  // Writing the setting does not by itself render this component again; this state does, and it
  // closes the modal for both answers.
  const [isAnswered, setAnswered] = useState(false);
  return (
    <AICodegenConsentModal
      isVisible={isSelected && !isAnswered && !getSetting('ai-consent-modal-shown')}
      onAccept={() => {
        setSetting('ai-consent-modal-shown', true);
        setAnswered(true);
      }}
      onDecline={() => {
        // A refusal is kept in this component only. The user is taken to the data, and a newly
        // mounted notice asks again.
        setAnswered(true);
        dispatch({ type: 'CHANGE_CURRENT_TAB_SECTION', section: 'DATA' });
      }}
    />
  );
}
