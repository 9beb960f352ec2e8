/*
 * Tests the code generation tab from the typed request to the reply, and the filling of the prompt
 * by itself. A fake platform answers the requests and records what was sent. The first test goes
 * through the program's own service, the second through OpenAI with a key that appears while
 * another tab is selected.
 */
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { createFakePlatform } from '../../../../test/support/fakePlatform';
import { ordersTab } from '../../../../test/support/ordersTab';
import { setPlatform } from '../../platform';
import { TabsContext, TabsProvider } from '../../state/tabs';
import { createStore } from '../../utils/createStore';
import { setSetting } from '../../utils/SettingsProvider';
import { AICodegen } from './AICodegen';
import { fillPrompt } from './prompt';

// The provider list is built when its module loads. Vitest hoists this mock above the imports, so
// the own service is in the list and comes first.
vi.mock('../../../shared/productServices', () => ({ productServices: { codeCompletion: 'https://ai.test' } }));
vi.mock('../../ui/editor/CodeEditor');

test("the program's own service is asked first, and only JavaScript can be run", async () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  // Keeps the consent modal from opening.
  setSetting('ai-consent-modal-shown', true);
  fake.onInvoke('CODE_COMPLETION_REQUEST', () => ({ code: 'package main', budget: 7 }));
  const tab = ordersTab({ tablePath: 'default#eu-west-1#Orders' });
  render(
    <TabsProvider>
      <AICodegen tab={tab} />
    </TabsProvider>,
  );
  await userEvent.selectOptions(screen.getByLabelText('Language'), 'Go');
  await userEvent.type(screen.getByLabelText('What the code should do'), 'Count them{Enter}');
  await screen.findByText('You can only generate 50 code snippets per 3 hours. Current usage: 7 / 50');
  // Region and profile are taken from the table path and added to the user's sentence.
  const text = 'Count them. Use eu-west-1 as region. Use default as profile.';
  const schema = JSON.stringify(tab.schema);
  expect(fake.sentOn('CODE_COMPLETION_REQUEST')).toEqual([{ provider: 'sorvanta', language: 'Go', text, schema }]);
  expect(screen.queryByRole('button', { name: 'Run' })).toBeNull();
  // The response stays the same; choosing the language is enough to bring the button. `getByRole`
  // throws when there is none, so no `expect` is needed.
  await userEvent.selectOptions(screen.getByLabelText('Language'), 'Javascript');
  screen.getByRole('button', { name: 'Run' });

  const code = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Generated code' });
  // An edit makes the text differ from the reply, so the last check can tell that a failed request
  // leaves the user's work in place.
  await userEvent.type(code(), ' mine');
  const edited = code().value;
  fake.onInvoke('CODE_COMPLETION_REQUEST', () => ({ error: 'Too many requests' }));
  await userEvent.click(screen.getByRole('button', { name: 'Generate' }));
  await screen.findByText('Too many requests');
  expect(code().value).toBe(edited);
});

test('a key that was entered in another tab counts when the user comes back', async () => {
  const fake = createFakePlatform();
  setPlatform(fake);
  setSetting('ai-consent-modal-shown', true);
  const tab = ordersTab();
  // The smallest store the component can select from: the dispatched action is simply the key of
  // the tab to select.
  const store = createStore((_state: object, selectedTabKey: string) => ({ selectedTabKey }), {
    selectedTabKey: tab.key,
  });
  render(
    <TabsContext.storeContext value={store as never}>
      <AICodegen tab={tab} />
    </TabsContext.storeContext>,
  );
  await userEvent.selectOptions(screen.getByLabelText('AI provider'), 'openai');
  const button = screen.getByRole<HTMLButtonElement>('button', { name: 'Generate' });
  expect(button.disabled).toBe(true);
  // Putting the secret in place notifies nobody. Only leaving the tab and coming back makes the
  // hook ask for the key again, and the answer is asynchronous, hence the poll.
  act(() => store.dispatch('another'));
  fake.secretValues.set('openaiApiKey', 'sk-1');
  act(() => store.dispatch(tab.key));
  await expect.poll(() => button.disabled).toBe(false);
});

test('a prompt keeps what looks like one of its places', () => {
  // `$&` would be expanded in a replacement string, and `{text}` by a second pass. One pass with a
  // replacer function leaves both as they are.
  const prompt = fillPrompt('{"a":"{text} $&"}', 'Python (boto3)', 'print {schema}');
  expect(prompt).toContain('schema:\n{"a":"{text} $&"}\n\nYour task is to write code in Python (boto3) that');
  // Python has no hint of its own, so the last placeholder becomes empty and the space before it
  // ends the prompt.
  expect(prompt).toMatch(/input: print \{schema\}\.\n\n.* Do not respond with any other text\. $/);
  expect(fillPrompt('', 'Javascript', '')).toMatch(/Prefer promises over callbacks$/);
});
