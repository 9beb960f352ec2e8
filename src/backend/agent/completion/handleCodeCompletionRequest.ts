/*
 * Turns a request for code into an HTTP call, and the answer into a reply. `run` picks the service
 * by `provider`; both ways post through `ask` and end in `codeIn`, which drops the fence lines.
 * What goes wrong on the way is thrown as an Error with a sentence as its message, and `fail`
 * makes the `error` of the reply from it once secrets are hidden.
 */
import { productServices } from '../../../shared/productServices';
import type { CodeCompletionReply, CodeCompletionRequest } from '../../../shared/protocol/codeCompletion';
import type { Handler } from '../../../shared/protocol/messaging';
import { readMember } from '../../../shared/text/causes';
import { redactSecrets } from '../../../shared/text/redaction';
import { serveRequest } from '../../tables/requests/serveRequest';
import { toAiStandIn } from './aiStandIn';
import { type JsonAnswer, postJson } from './postJson';

const OPENAI = 'https://api.openai.com/v1/chat/completions';
/** Long code takes its time. */
const TIMEOUT_MS = 120_000;
const FALLBACK = 'Something went wrong';

/** Lets a service write code. Never fails: what goes wrong becomes a sentence for the user. */
export const handleCodeCompletionRequest: Handler<'CODE_COMPLETION_REQUEST'> = serveRequest('CODE_COMPLETION_REQUEST', {
  accepts: {
    provider: ['sorvanta', 'openai'],
    language: 'text?',
    text: 'text?',
    schema: 'text?',
    prompt: 'text?',
    apiKey: 'text?',
  },
  echo: () => ({}),
  run: request => (request.provider === 'openai' ? askOpenAi(request) : askSorvanta(request)),
  fail: (failure, request): CodeCompletionReply => {
    // The check for an empty key matters: `replaceAll` with an empty string would put `[key]`
    // between all characters. With the key `sk-mine`, "Wrong key sk-mine." becomes "Wrong key
    // [key]."
    const text = redactSecrets(readMember(failure, 'message')) || FALLBACK;
    // Some services repeat the key that they refuse.
    return { error: 'apiKey' in request && request.apiKey ? text.replaceAll(request.apiKey, '[key]') : text };
  },
});

type Asked<Provider> = Extract<CodeCompletionRequest, { provider: Provider }>;

async function askSorvanta({ language, text, schema }: Asked<'sorvanta'>): Promise<CodeCompletionReply> {
  const address = productServices.codeCompletion;
  if (!address) throw new Error('This version of Sorvanta has no service of its own. Choose OpenAI.');
  const body = await ask(address, { language, text, schema });
  const code = readMember(body, 'code');
  // NaN and 0 are both falsy, so a budget that is no number, like one of 0, is left undefined in
  // the reply, while 7 stays 7.
  const budget = Number(readMember(body, 'budget'));
  return { code: codeIn(typeof code === 'string' ? code : readMember(code, 'content')), budget: budget || undefined };
}

async function askOpenAi({ prompt, apiKey }: Asked<'openai'>): Promise<CodeCompletionReply> {
  const messages = [{ role: 'system', content: prompt }];
  const body = await ask(OPENAI, { model: 'gpt-4', messages }, { Authorization: `Bearer ${apiKey}` });
  const choices = readMember(body, 'choices');
  // An object in place of the list is refused here. A content of null further down counts as empty
  // code, not as an error.
  if (!Array.isArray(choices)) throw new Error(NO_CODE);
  return { code: codeIn(readMember(readMember(choices[0], 'message'), 'content') ?? '') };
}

const NO_CODE = 'The service answered, but not with code. Try again later.';

/**
 * The host is read from the real address before any detour, so that a failure names the service
 * the user chose. The message of an AbortError, which Node raises when the signal ends a request,
 * is left out of the sentence.
 */
async function ask(address: string, body: object, headers = {}): Promise<unknown> {
  const { hostname } = new URL(address);
  const answer = await postJson(toAiStandIn(address), { body, headers, timeoutMs: TIMEOUT_MS }).catch(error => {
    const reason = error instanceof Error && error.name !== 'AbortError' ? ` (${error.message})` : '';
    throw new Error(`${hostname} gave no answer${reason}. Check the connection and try again.`, { cause: error });
  });
  // Statuses below 400 pass, whatever the body is; a body without code is noticed by the callers.
  if (answer.status >= 400) throw new Error(refusalOf(answer));
  return answer.body;
}

function refusalOf({ status, body }: JsonAnswer): string {
  const error = readMember(body, 'error');
  // The order decides: first the message inside `error`, then `error` itself if it is a text, then
  // a message at the top. `{ error: 'Too many' }` gives "Too many"; an empty body leaves the
  // sentence with the status.
  const texts = [readMember(error, 'message'), error, readMember(body, 'message')];
  const said = texts.find(text => typeof text === 'string' && text !== '');
  return said ? String(said) : `The service refused the request (HTTP ${status}). Try again later.`;
}

/** The text without the lines that mark it as code. */
function codeIn(answer: unknown): string {
  // Lines that start with a fence go, blank lines stay, and CRLF becomes LF: a fenced "let a;",
  // blank line, "let b;" keeps its three lines.
  if (typeof answer !== 'string') throw new Error(NO_CODE);
  return answer
    .split(/\r?\n/)
    .filter(line => !line.startsWith('```'))
    .join('\n');
}
