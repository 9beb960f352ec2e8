import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { CodeCompletionRequest } from '../../../shared/protocol/codeCompletion';
import type { MessageEvent } from '../../../shared/protocol/messaging';
import { handleCodeCompletionRequest } from './handleCodeCompletionRequest';

// The path of this address survives the detour to the local server, which is why a test can expect
// `/write` there.
vi.mock('../../../shared/productServices', () => ({ productServices: { codeCompletion: 'https://ai.test/write' } }));

const openAi: CodeCompletionRequest = { provider: 'openai', prompt: 'Count', apiKey: 'sk-mine' };
const sorvanta: CodeCompletionRequest = { provider: 'sorvanta', language: 'Go', text: 'Count', schema: '{}' };

let service: Server;
let answer: { status?: number; body: unknown };
let received: unknown;

beforeAll(async () => {
  service = createServer(async (request, response) => {
    // Filled before the response is written, so it is complete by the time `ask` returns.
    received = { path: request.url, authorization: request.headers.authorization, body: await json(request) };
    const { status = 200, body } = answer;
    // A string goes out as it is: `<html>` must arrive as text that is no JSON, not as a quoted
    // JSON string.
    response.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body));
  });
  // Port 0 lets the system pick a free port, so the address is known only once the server listens.
  await new Promise<void>(resolve => service.listen(0, '127.0.0.1', resolve));
});
afterAll(() => service.close());
// Set again before each test, because the last one points the variable elsewhere.
beforeEach(() => {
  vi.stubEnv('SORVANTA_AI_STAND_IN', `http://127.0.0.1:${(service.address() as AddressInfo).port}`);
});

const ask = (request: CodeCompletionRequest) => handleCodeCompletionRequest({} as MessageEvent, request);

test('each service gets what it expects, and its code comes without the marks around it', async () => {
  answer = { body: { choices: [{ message: { content: '```js\nlet a;\n\nlet b;\n```' } }] } };
  expect(await ask(openAi)).toEqual({ code: 'let a;\n\nlet b;' });
  expect(received).toEqual({
    path: '/v1/chat/completions',
    authorization: 'Bearer sk-mine',
    body: { model: 'gpt-4', messages: [{ role: 'system', content: 'Count' }] },
  });

  // The code may come inside an object, as here, or as a plain string, as in the next answer.
  answer = { body: { code: { content: 'package main' }, budget: 7 } };
  expect(await ask(sorvanta)).toEqual({ code: 'package main', budget: 7 });
  const body = { language: 'Go', text: 'Count', schema: '{}' };
  expect(received).toEqual({ path: '/write', authorization: undefined, body });
  answer = { body: { code: 'package other', budget: 8 } };
  expect(await ask(sorvanta)).toEqual({ code: 'package other', budget: 8 });
});

test.each([
  { what: 'a web page', status: 200, body: '<html>', error: /^The service answered, but not with code/ },
  { what: 'something else', status: 200, body: { choices: {} }, error: /not with code/ },
  {
    what: 'a refusal',
    status: 401,
    body: { error: { message: 'Wrong key sk-mine.' } },
    error: /^Wrong key \[key\]\.$/,
  },
  { what: 'a short refusal', status: 429, body: { error: 'Too many' }, error: /^Too many$/ },
  { what: 'a bare refusal', status: 500, body: '', error: /HTTP 500/ },
])('a service that answers with $what gives a sentence', async ({ error, ...given }) => {
  answer = given;
  expect(await ask(openAi)).toEqual({ error: expect.stringMatching(error) });
});

test('a service that nobody reaches is named', async () => {
  // The request goes to a local port where no server is expected, yet the sentence names the host
  // of the real address.
  vi.stubEnv('SORVANTA_AI_STAND_IN', 'http://127.0.0.1:9');
  expect(await ask(openAi)).toEqual({ error: expect.stringMatching(/^api\.openai\.com gave no answer \(.*REFUSED/) });
});
