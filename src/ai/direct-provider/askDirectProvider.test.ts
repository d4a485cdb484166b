/*
 * Tests the path from a typed prompt to one request to an outside AI service, and from its
 * response back to plain text or an error. Tables cover the pure steps: prompt parsing, address
 * checks, endpoints and context trimming. The request tests run the whole call against a spied
 * `window.fetch` that records what would leave the page. One account is signed in before all
 * tests, and its id also names the stored settings that the last test fills and reads back.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { getAppSecret } from '@/crypto/vault/appSecrets';
import { signInNewAccount } from '@/testing/people';
import { DEFAULT_DIRECT_AI_CONFIG, loadAiConfig, readAiConfig } from './aiConfig';
import { askDirectProvider, extractProviderText, trimProviderContext } from './askDirectProvider';
import { detectAiProtocol, normalizeAiBaseUrl, providerEndpoint } from './providerAddress';
import { parseAiPrompt } from './useDirectProviderAi';

let me = 0;

beforeAll(async () => {
  me = (await signInNewAccount()).id;
});
// Puts the real `window.fetch` back, so that one test's answer does not leak into the next.
afterEach(() => vi.restoreAllMocks());

const config = {
  ...DEFAULT_DIRECT_AI_CONFIG,
  baseUrl: 'https://ai.example.org/v1/',
  apiKey: ' secret ',
};

/** Answers in the place of the provider, and gives the requests that it got. */
function answerAsProvider(answer: () => Response | Promise<Response>) {
  const requests: { url: string; init: RequestInit | undefined }[] = [];
  // Taken before the spy is set: calling `window.fetch` inside the replacement would call the
  // replacement again without end.
  const { fetch } = window;
  vi.spyOn(window, 'fetch').mockImplementation(async (input, init) => {
    // Calls to the page's own origin still go through and are not recorded. Relative addresses are
    // resolved against the page first, so they count as its own.
    if (new URL(String(input), location.href).origin === location.origin) return fetch(input, init);
    requests.push({ url: String(input), init });
    return answer();
  });
  // The array is still empty here and fills as requests are made, so read it only after the call
  // has been awaited.
  return requests;
}

test.each([
  ['@AI, sum up', 'sum up'],
  ['@ai:\nsum\nup ', 'sum\nup'],
  ['@ai', null],
  ['@ai: ', null],
  ['@aim hi', null],
  ['hi @ai there', null],
])('“%s” asks the provider “%s”', (text, prompt) => {
  expect(parseAiPrompt(text)).toBe(prompt);
});

test.each([
  [' https://ai.example.org/x// ', 'https://ai.example.org/x'],
  ['http://localhost:8080/', 'http://localhost:8080'],
  ['http://127.0.0.1', 'http://127.0.0.1'],
  ['http://ai.example.org', null],
  ['http://localhost.example.org', null],
  ['file:///etc', null],
  ['ai.example.org', null],
  ['', null],
])('keys may go to “%s”: %s', (address, usable) => {
  // Plain http passes only when the whole host name is local, so `localhost.example.org` is
  // refused although it begins like one.
  expect(normalizeAiBaseUrl(address)).toBe(usable);
});

test.each([
  ['openai', 'https://a.org', 'https://a.org/v1/chat/completions'],
  ['openai', 'https://a.org/v1', 'https://a.org/v1/chat/completions'],
  ['openai', 'https://a.org/V1/Chat/Completions', 'https://a.org/V1/Chat/Completions'],
  ['anthropic', 'https://a.org/v1', 'https://a.org/v1/messages'],
  ['anthropic', 'https://a.org/v1/messages', 'https://a.org/v1/messages'],
  ['gemini', 'https://a.org', 'https://a.org/v1beta/models/m%2F1:generateContent'],
  ['gemini', 'https://a.org/v1beta', 'https://a.org/v1beta/models/m%2F1:generateContent'],
  ['gemini', 'https://a.org/v1beta/models', 'https://a.org/v1beta/models/m%2F1:generateContent'],
  ['gemini', 'https://a.org/x:generatecontent', 'https://a.org/x:generatecontent'],
] as const)('%s at %s is asked at %s', (protocol, baseUrl, endpoint) => {
  // The model is trimmed and loses its "models/" prefix in any case, which leaves "m/1"; its slash
  // is then encoded as %2F so that it stays one path segment. Addresses that already name the
  // operation come back unchanged, with their own capitals.
  expect(providerEndpoint(protocol, baseUrl, ' Models/m/1 ')).toBe(endpoint);
});

test('the host of Gemini speaks Gemini, which needs a model', () => {
  const baseUrl = 'https://generativelanguage.googleapis.com';
  expect(detectAiProtocol('openai', baseUrl)).toBe('gemini');
  // Without its prefix, "models/" is an empty name.
  expect(() => providerEndpoint('gemini', baseUrl, 'models/')).toThrow('Add a Gemini model name');
});

test('the newest messages go along, as far as there is room', () => {
  const item = (length: number, mark = 'x') => ({
    role: 'user' as const,
    text: mark.repeat(length),
  });
  // Of 41 messages the oldest, marked "a", is the one to go.
  expect(trimProviderContext([item(1, 'a'), ...Array(40).fill(item(1))])).toEqual(
    Array(40).fill(item(1)),
  );
  // 1000 + 23,000 is exactly the limit of 24,000 and still fits; the oldest message would make it
  // 24,001.
  expect(trimProviderContext([item(1), item(23_000), item(1000)])).toHaveLength(2);
  // A newest message that is too long by itself leaves nothing: older, shorter ones do not take
  // its place.
  expect(trimProviderContext([item(1), item(30_000)])).toEqual([]);
});

test.each([
  [
    'openai',
    { authorization: 'Bearer secret' },
    { messages: [{ role: 'system' }, { role: 'assistant', content: 'Hi' }, { content: 'Why?' }] },
    { choices: [{ message: { content: ' Because. ' } }] },
  ],
  [
    'anthropic',
    { 'x-api-key': 'secret', 'anthropic-version': '2023-06-01' },
    { system: expect.any(String), messages: [{ role: 'assistant' }, { role: 'user' }] },
    { content: [{ type: 'thinking' }, { text: 'Because' }, { text: '. ' }] },
  ],
  [
    'gemini',
    { 'x-goog-api-key': 'secret' },
    { contents: [{ role: 'model', parts: [{ text: 'Hi' }] }, { role: 'user' }] },
    { candidates: [{ content: { parts: [{ text: 'Because.' }] } }] },
  ],
] as const)(
  '%s gets the key, and nothing else that is secret',
  async (protocol, keys, body, answer) => {
    const requests = answerAsProvider(() => Response.json(answer));
    const context = [{ role: 'assistant', text: 'Hi' }] as const;
    // The configured key has spaces around it, while the headers below expect it trimmed. Each
    // sample answer also comes out as the same text, whether it was padded, split into parts or
    // mixed with a part that has no text.
    expect(await askDirectProvider({ ...config, protocol }, 'Why?', context)).toBe('Because.');
    const [{ url, init } = { url: '', init: {} }] = requests;
    // `Headers` lowercases the names, so the expected keys are written in lower case.
    expect(Object.fromEntries(new Headers(init?.headers))).toMatchObject(keys);
    expect(JSON.parse(String(init?.body))).toMatchObject(body);
    // The key belongs in a header alone, neither in the address nor in the body.
    expect(`${url}${init?.body}`).not.toContain('secret');
    // A redirected request would carry the key to another host.
    expect(init).toMatchObject({ credentials: 'omit', redirect: 'error' });
  },
);

/**
 * Gives a function, so the response is made when the request is answered.
 */
const refuse = (status: number, body: string) => () => new Response(body, { status });

test.each([
  [refuse(500, 'x'.repeat(400)), 'The AI provider returned 500.', 'x'.repeat(300)],
  [refuse(403, ''), 'The AI provider rejected your API key.', undefined],
  [
    refuse(200, '{"content":[{"text":" "}]}'),
    'The AI provider returned an empty response.',
    undefined,
  ],
  [
    () => Promise.reject(new TypeError('Failed to fetch')),
    'Could not reach the AI provider.',
    expect.stringContaining('https://ai.example.org. Add that exact HTTPS origin'),
  ],
])('a failure says what can be done: %#', async (answer, message, hint) => {
  answerAsProvider(answer);
  // The long body is cut from 400 to 300 characters, and an empty one gives no hint at all. A 200
  // with nothing but blanks counts as a failure too.
  await expect(askDirectProvider(config, 'Why?', [])).rejects.toMatchObject({
    name: 'AiError',
    message,
    hint,
  });
});

test('answers of any shape are no more than text', () => {
  for (const answer of [
    null,
    'x',
    [],
    { choices: [] },
    { choices: [null] },
    { content: [1, null] },
  ]) {
    expect(extractProviderText(answer)).toBe('');
  }
});

test('a key that was stored in the clear is sealed', async () => {
  const storageKey = `osmire.ai.config.${me}`;
  expect(readAiConfig(me)).toEqual(DEFAULT_DIRECT_AI_CONFIG);
  // Settings with a readable key, no protocol and a number for `autoSend`: the expectations below
  // want the default protocol, and false for what is not a boolean.
  localStorage.setItem(storageKey, '{"apiKey":"old key","model":"m","autoSend":1}');
  const expected = { protocol: 'anthropic', model: 'm', autoSend: false };
  // The synchronous read leaves the key out; only the asynchronous load gives it.
  expect(readAiConfig(me)).toMatchObject({ ...expected, apiKey: '' });
  expect(await loadAiConfig(me)).toMatchObject({ ...expected, apiKey: 'old key' });
  expect(localStorage.getItem(storageKey)).not.toContain('old key');
  expect(await getAppSecret(me, 'osmire-ai.api-key')).toBe('old key');
  // The second load can no longer find the key in `localStorage`, so it has to come from the
  // sealed secret.
  expect(await loadAiConfig(me)).toMatchObject({ apiKey: 'old key' });
});
