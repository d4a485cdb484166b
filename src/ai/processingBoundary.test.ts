/*
 * Checks that work for AI starts only with consent, and that losing consent ends the work and
 * drops what it made. Before each test a new account signs in and opens conversation 5 alone, so 5
 * stands for a conversation with consent and other ids for those without, until a test changes the
 * settings. The settings are read anew through a function, because each change gives the store a
 * new state. A test that alters a server's answer calls serve for the same path again without a
 * function once it is done.
 */
import { beforeEach, expect, test } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { requestLog, serve } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { requestAiModules } from './aiClient';
import { hasAiConsentForDialog, runWithAiConsent } from './processingBoundary';

const consentMissing = { code: 'AI_CONSENT_REQUIRED' };
const revoked = { name: 'AbortError', message: 'AI access revoked' };
const settings = () => useAiSettingsStore.getState();

beforeEach(async () => {
  await signInNewAccount();
  settings().enableForDialog(5);
  requestLog.length = 0;
});

test.each([0, -1, 1.5])('%s is no conversation that anybody could agree to', (id) => {
  // With all conversations allowed, the id itself is the one thing left that can refuse.
  settings().setAllowAllDialogs(true);
  expect(hasAiConsentForDialog(id)).toBe(false);
});

test('without consent for every conversation, nothing is sent', async () => {
  // One conversation without consent, here 6, refuses the whole list.
  await expect(runWithAiConsent([5, 6], async () => 1)).rejects.toMatchObject(consentMissing);
  // A policy that is loaded but has no consent version blocks even an empty list, for which the
  // check of each conversation would pass.
  settings().applyAccountPolicy({ enabled: true, decided: false, consentVersion: null });
  await expect(runWithAiConsent([], async () => 1)).rejects.toMatchObject(consentMissing);
  // The refusal comes before the account's status is asked for, so not even that request goes out.
  expect(requestLog).toEqual([]);
});

test('an account that may not use AI is told so', async () => {
  // The text 'true' is not the value true, and only the latter counts as a grant.
  serve('/api/ai/status', () => ({ proGranted: 'true' }));
  const asked = runWithAiConsent([5], async () => 1);
  await expect(asked).rejects.toMatchObject({ code: 'AI_PRO_REQUIRED' });
  serve('/api/ai/status');
});

test.each([
  ['consent is taken back', () => settings().revokeE2eeConsent(5)],
  ['AI is switched off', () => settings().setEnabled(false)],
  ['the account leaves', () => useAuthStore.getState().setUnauthenticated()],
])('when %s, the work ends and its result reaches nobody', async (_, withdraw) => {
  let wasAborted = false;
  const asked = runWithAiConsent([5], async (signal) => {
    // Consent goes while the work is running. The signal is aborted within this very call, so the
    // next line sees it already, and the returned text is still replaced by the error.
    withdraw();
    wasAborted = signal.aborted;
    return 'text';
  });
  await expect(asked).rejects.toMatchObject(revoked);
  expect(wasAborted).toBe(true);
});

test('what AI has made goes with the consent for it', () => {
  const key = ['ai', 'unread-summary'];
  queryClient.setQueryData(key, 'text');
  // Any change of the settings reaches the same listener; one that withdraws nothing must leave
  // the cache alone.
  settings().setTone('funny');
  expect(queryClient.getQueryData(key)).toBe('text');
  settings().revokeE2eeConsent(5);
  expect(queryClient.getQueryData(key)).toBeUndefined();
});

test('a "no" for one conversation outlives the next reading of the policy', () => {
  const policy = { enabled: true, decided: true, consentVersion: AI_CONSENT_VERSION };
  settings().applyAccountPolicy(policy);
  expect(hasAiConsentForDialog(6)).toBe(true);
  settings().revokeE2eeConsent(6);
  // Applying the same policy again would open 6 once more if the refusal were not kept apart from
  // it.
  settings().applyAccountPolicy(policy);
  expect(hasAiConsentForDialog(6)).toBe(false);
  settings().enableForDialog(7);
  expect([6, 7].map(hasAiConsentForDialog)).toEqual([false, true]);
});

test('the server never reads an address that its answer speaks of', async () => {
  const answers: unknown[] = [];
  serve('/api/ai/modules', (answer) => {
    // Keeps the answer as the server gave it, before the client puts the address back in place of
    // its mark.
    answers.push(answer);
    return answer;
  });
  const answer = await requestAiModules({
    modules: ['summary'],
    locale: 'en-US',
    consentedDialogIds: [],
    e2eePlaintexts: [{ messageId: 1, text: 'Write to ada@mail.example today' }],
  });
  serve('/api/ai/modules');
  expect(JSON.stringify(answers)).toMatch(/Write to \[ENTITY_\w+\] today/);
  expect(answer.summary_module?.text).toContain('Write to ada@mail.example today');
});
