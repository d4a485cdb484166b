/*
 * Tests the stored AI policy, the checks that come before any text is read, and the streamed
 * answers. Helpers collect a whole stream into one string, so the tests can look at the event
 * lines just as they were sent.
 */
import { beforeEach, expect, test } from 'vitest';
import { apiGet, apiPost, apiPut } from '@/api/client';
import { scriptNextAnswer } from '@/testing/assistant';
import { createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { controlServer, enterFreshWorld } from '@/testing/world';

beforeEach(enterFreshWorld);

async function askAboutConversation(dialogId: number) {
  return fetchStream('/api/advisor/conversation/stream', {
    dialogId,
    mode: 'ask',
    question: 'Where is the key?',
    e2eeConsent: true,
    messages: [{ id: 7, text: 'The key is under the mat' }],
  });
}

/**
 * With `raw` the client hands over the response itself instead of parsed JSON, and `text` waits
 * for the stream to end.
 */
async function fetchStream(path: string, body: unknown): Promise<string> {
  const response = await apiPost<Response>(path, body, { raw: true });
  return (await response?.text()) ?? '';
}

test('a policy keeps the accepted version while AI is switched off and on', async () => {
  await registerTestAccount();
  const path = '/api/ai/account-preferences';
  expect(await apiGet(path)).toEqual({ enabled: false, decided: false, consentVersion: null });
  await apiPut(path, { enabled: true, consentVersion: '2026-10-01' });
  // Neither this request nor the next one names a version, so the accepted one has to survive
  // both.
  await apiPut(path, { enabled: false });
  const accepted = { enabled: true, decided: true, consentVersion: '2026-10-01' };
  expect(await apiPut(path, { enabled: true })).toEqual(accepted);
  expect(await apiGet(path)).toEqual(accepted);
  // Nobody granted this account anything: without a decision by staff, access is there from the
  // start.
  expect(await apiGet('/api/ai/status')).toEqual({ proGranted: true, legacyRemoteGranted: true });
});

test('nothing is read without consent, nor from conversations of others', async () => {
  const [ali, bea, cem] = [
    await registerTestAccount(),
    await registerTestAccount(),
    await registerTestAccount(),
  ];
  const dialogId = await createTestDialog(ali.id, bea.id);
  const request = { dialogId, text: 'Please call', referenceDate: new Date().toISOString() };
  const analyze = (e2eeConsent: boolean) =>
    apiPost('/api/advisor/analyze-action', { ...request, e2eeConsent, timezone: 'UTC' });
  await controlServer({ actAs: cem.id });
  // Cem has access and sends consent, so the refusal can come only from not being in the
  // conversation. Ali is in it, which leaves the missing consent as the reason below.
  await expect(analyze(true)).rejects.toMatchObject({ status: 404 });
  await controlServer({ actAs: ali.id });
  await expect(analyze(false)).rejects.toMatchObject({ serverCode: 'E2EE_CONSENT_REQUIRED' });
  expect(await analyze(true)).toMatchObject({ hasAction: true, title: 'call' });
});

test('an answer comes in pieces that end with a word, and a test may write them itself', async () => {
  const ali = await registerTestAccount();
  const dialogId = await createTestDialog(ali.id, ali.id);
  // `trimEnd` removes the line break at the end, which would otherwise leave an empty last line
  // that `JSON.parse` rejects.
  const lines = (await askAboutConversation(dialogId)).trimEnd().split('\n');
  const events = lines.map((line) => JSON.parse(line.replace(/^data: /, '')));
  expect(events.at(-1)).toEqual({ done: true });
  // The tokens are joined first because the sentence is spread over several of them. The last
  // event has no token and adds an empty text.
  expect(events.map(({ token = '' }) => token).join('')).toContain('The key is under the mat [m7]');
  // The two bytes make up one letter but arrive in separate chunks, so it comes out whole only if
  // decoding carries over from one chunk to the next.
  await scriptNextAnswer({ chunks: ['data: {"token":"', [0xd8], [0xa7]] });
  expect(await askAboutConversation(dialogId)).toBe('data: {"token":"ا');
  // The script was used up by the request before, so this answer is composed normally again.
  expect(await askAboutConversation(dialogId)).toContain('"done":true');
});
