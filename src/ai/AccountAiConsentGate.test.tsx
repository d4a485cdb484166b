import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { apiGet, apiPut } from '@/api/client';
import type { AiAccountPolicy } from '@/contract/ai';
import { AI_CONSENT_VERSION } from '@/contract/aiConsent';
import type { CurrentUser } from '@/contract/users';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { updatePreferences } from '@/preferences/preferencesApi';
import { keepAccountSettings } from '@/preferences/sync/accountSettings';
import { useAuthStore } from '@/session/authStore';
import { endSession } from '@/session/session';
import { connect, disconnect } from '@/testing/device';
import { requestLog, serve, whenQuiet } from '@/testing/network';
import { openOtherTab } from '@/testing/otherTab';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { AccountAiConsentGate } from './AccountAiConsentGate';
import { mayProcess } from './processingBoundary';

const path = '/api/ai/account-preferences';
const stored = () => apiGet<AiAccountPolicy>(path);
/** As another device of the account does it. */
const allowElsewhere = () => apiPut(path, { enabled: true, consentVersion: AI_CONSENT_VERSION });
const comeBack = () => window.dispatchEvent(new Event('focus'));
const settings = () => useAiSettingsStore.getState();
const notices: string[] = [];

beforeEach(async () => {
  await signInNewAccount();
  notices.length = 0;
  setNoticeDisplay(({ title }) => notices.push(title));
});
afterEach(() => {
  serve(path);
  return controlServer({ clear: true });
});

test('a new account is asked, and nothing but an answer ends the question', async () => {
  const page = await render(<AccountAiConsentGate />);
  const dialog = page.getByRole('dialog', { name: 'Osmire AI' });
  const enable = page.getByRole('button', { name: 'Enable in all chats' });
  await expect.element(enable).toBeDisabled();
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
  await page.getByRole('checkbox').click();
  await controlServer({ fault: { path, method: 'PUT', kind: 'refuse', status: 500, times: 1 } });
  await enable.click();
  await expect.poll(() => notices).toEqual(['Could not save AI settings. Please try again.']);
  await enable.click();
  await expect.element(dialog).not.toBeInTheDocument();
  const accepted = { enabled: true, decided: true, consentVersion: AI_CONSENT_VERSION };
  expect(await stored()).toEqual(accepted);
  expect(settings()).toMatchObject({ enabled: true, allowAllDialogs: true });
});

test('the question waits until the recovery key has been kept', async () => {
  useE2eeStore.getState().setPendingRecovery('AAAA-BBBB');
  const page = await render(<AccountAiConsentGate />);
  await expect.poll(() => settings().accountConsentRequested).toBe(true);
  expect(page.getByRole('dialog').elements()).toEqual([]);
  useE2eeStore.getState().setPendingRecovery(null);
  await expect.element(page.getByRole('dialog', { name: 'Osmire AI' })).toBeVisible();
});

test('"Keep AI off" records no consent, whatever is ticked', async () => {
  const page = await render(<AccountAiConsentGate />);
  await page.getByRole('checkbox').click();
  await page.getByRole('button', { name: 'Keep AI off' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(await stored()).toEqual({ enabled: false, decided: true, consentVersion: null });
});

test('the switch reaches the server in order, and an answer from before does not turn it back', async () => {
  await allowElsewhere();
  await render(<AccountAiConsentGate />);
  await expect.poll(() => settings().accountPolicyLoaded).toBe(true);
  requestLog.length = 0;
  await controlServer({
    fault: { path, method: 'GET', kind: 'delay', ms: 300, times: 1 },
  });
  comeBack();
  settings().setEnabled(false);
  settings().setEnabled(true);
  settings().setEnabled(false);
  const updates = () => requestLog.filter((line) => line === `PUT ${path}`).length;
  await expect.poll(updates).toBe(3);
  await expect.poll(async () => (await stored()).enabled).toBe(false);
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(settings().enabled).toBe(false);
});

test.each([
  ['in a tunnel', true],
  ['by a page that began in one', false],
])(
  'AI that was turned off %s stays off behind it, and the server hears of it',
  async (_, isKnown) => {
    await allowElsewhere();
    await controlServer({
      fault: { path, kind: 'refuse', status: 503, times: 99, skip: +isKnown },
    });
    requestLog.length = 0;
    await render(<AccountAiConsentGate />);
    if (isKnown) await expect.poll(() => settings().accountPolicyLoaded).toBe(true);
    else await expect.poll(() => requestLog).toContain(`GET ${path}`);
    settings().setEnabled(false);
    if (isKnown) await expect.poll(() => notices).toHaveLength(1);
    await controlServer({ clear: true });
    // Also when the session has expired there, and all settings went with it.
    const { user, setUnauthenticated, setAuthenticated } = useAuthStore.getState();
    endSession();
    setUnauthenticated();
    setAuthenticated(user as CurrentUser);
    await expect.poll(async () => (await stored()).enabled).toBe(false);
    await expect.poll(() => settings().accountPolicyLoaded).toBe(true);
    expect(settings().enabled).toBe(false);
  },
);

test('settings that cannot be read are read a while later, and nobody hears of it', async () => {
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 500, times: 1 } });
  requestLog.length = 0;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await render(<AccountAiConsentGate />);
  await expect.poll(() => requestLog).toContain(`GET ${path}`);
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(0);
  vi.advanceTimersByTime(15_000);
  vi.useRealTimers();
  await expect.poll(() => settings().accountPolicyLoaded).toBe(true);
  expect(notices).toEqual([]);
});

test('what an older device kept in the settings turns no AI off that the account has allowed', async () => {
  await allowElsewhere();
  await updatePreferences({ ai: { enabled: false, updatedAt: 900 } });
  await controlServer({ fault: { path, method: 'GET', kind: 'delay', ms: 500, times: 1 } });
  await render(<AccountAiConsentGate />);
  const stop = keepAccountSettings(useAuthStore.getState().user?.id ?? 0);
  await expect.poll(() => settings().enabled).toBe(false);
  await expect.poll(() => settings().enabled).toBe(true);
  comeBack();
  await new Promise((resolve) => setTimeout(resolve, 300));
  stop();
  expect((await stored()).enabled).toBe(true);
});

test('a conversation that is opened after AI was turned off opens no other one, here or on other devices', async () => {
  await allowElsewhere();
  await render(<AccountAiConsentGate />);
  await expect.poll(() => settings().allowAllDialogs).toBe(true);
  await controlServer({ fault: { path, method: 'PUT', kind: 'refuse', status: 503, times: 1 } });
  settings().setEnabled(false);
  await expect.poll(() => notices).toHaveLength(1);
  settings().enableForDialog(5);
  expect((await stored()).enabled).toBe(true);
  comeBack();
  await expect.poll(async () => (await stored()).enabled).toBe(false);
  requestLog.length = 0;
  comeBack();
  await expect.poll(() => requestLog).toContain(`GET ${path}`);
  await whenQuiet();
  expect(await stored()).toMatchObject({ enabled: false });
  expect(settings()).toMatchObject({
    enabled: true,
    allowAllDialogs: false,
    accountConsentRequested: false,
    e2eeConsent: { 5: true },
  });
});

test('after "Keep AI off", a server that says "on" only has the question asked again', async () => {
  const page = await render(<AccountAiConsentGate />);
  const keepOff = page.getByRole('button', { name: 'Keep AI off' });
  const dialog = page.getByRole('dialog');
  await keepOff.click();
  await expect.element(dialog).not.toBeInTheDocument();
  serve(path, () => ({ enabled: true, decided: true, consentVersion: AI_CONSENT_VERSION }));
  comeBack();
  await expect.element(dialog).toBeVisible();
  expect(settings()).toMatchObject({ enabled: false, allowAllDialogs: false });
  // Signing out takes the settings along, and not the "no".
  const { user, setUnauthenticated, setAuthenticated } = useAuthStore.getState();
  endSession();
  setUnauthenticated();
  setAuthenticated(user as CurrentUser);
  await expect.element(dialog).toBeVisible();
  expect(settings().allowAllDialogs).toBe(false);
  // Somebody else has said nothing here.
  endSession();
  await signInNewAccount();
  await expect.poll(() => settings().allowAllDialogs).toBe(true);
  await expect.element(dialog).not.toBeInTheDocument();
});

test('after "Keep AI off", a conversation with a reminder stays closed, also while no policy can be read', async () => {
  const page = await render(<AccountAiConsentGate />);
  await page.getByRole('button', { name: 'Keep AI off' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  settings().grantE2eeConsent(5);
  serve(path, () => ({ enabled: true, decided: true, consentVersion: null }));
  comeBack();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  serve(path);
  await controlServer({ fault: { path, method: 'GET', kind: 'refuse', status: 503, times: 99 } });
  const { user, setUnauthenticated, setAuthenticated } = useAuthStore.getState();
  endSession();
  setUnauthenticated();
  setAuthenticated(user as CurrentUser);
  await expect.poll(() => settings().enabled).toBe(false);
  settings().grantE2eeConsent(5);
  expect([settings().accountPolicyLoaded, mayProcess([5])]).toEqual([false, false]);
});

const agreed = { accountConsentVersion: AI_CONSENT_VERSION };
test.each([
  [
    'off',
    { enabled: false, allowAllDialogs: false },
    { enabled: false, allowAllDialogs: false, accountConsentRequested: true },
  ],
  [
    'on for all conversations',
    { enabled: true, allowAllDialogs: true },
    { allowAllDialogs: true, accountConsentRequested: false },
  ],
  [
    'on for one conversation',
    { enabled: true, allowAllDialogs: false, e2eeConsent: { 5: true } },
    { allowAllDialogs: false, e2eeConsent: { 5: true }, accountConsentRequested: false },
  ],
])(
  'AI that an earlier release has left %s stays so where the account is on',
  async (_, left, expected) => {
    const record = { version: 4, state: { ...agreed, ...left } };
    localStorage.setItem('osmire.ai.suggest', JSON.stringify(record));
    await useAiSettingsStore.persist.rehydrate();
    await allowElsewhere();
    await render(<AccountAiConsentGate />);
    await expect.poll(() => settings().accountPolicyLoaded).toBe(true);
    expect(settings()).toMatchObject(expected);
  },
);

test('what another device says comes at once, and an answer in one tab is one in all', async () => {
  await connect();
  const page = await render(<AccountAiConsentGate />);
  await page.getByRole('button', { name: 'Keep AI off' }).click();
  await expect.poll(async () => (await stored()).decided).toBe(true);
  await allowElsewhere();
  await expect.element(page.getByRole('dialog')).toBeVisible();

  const tab = openOtherTab();
  const { useAuthStore: theirAuth } = await tab.load<typeof import('@/session/authStore')>(
    '/src/session/authStore.ts',
  );
  theirAuth.getState().setAuthenticated(useAuthStore.getState().user as CurrentUser);
  const { followAccountPolicy } = await tab.load<typeof import('./accountPolicy')>(
    '/src/ai/accountPolicy.ts',
  );
  const { decide, stop } = followAccountPolicy();
  await decide(true);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  expect(settings()).toMatchObject({ enabled: true, allowAllDialogs: true });
  await apiPut(path, { enabled: false });
  await expect.poll(() => settings().enabled).toBe(false);
  await allowElsewhere();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The other tab hears first that the question is over.
  disconnect();
  await apiPut(path, { enabled: false });
  tab.window.dispatchEvent(new Event('focus'));
  await expect.poll(() => settings().accountConsentVersion).toBe(AI_CONSENT_VERSION);
  comeBack();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  stop();
  tab.close();
});
