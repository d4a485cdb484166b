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
import { requestLog } from '@/testing/network';
import { signInNewAccount } from '@/testing/people';
import { controlServer } from '@/testing/world';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { AccountAiConsentGate } from './AccountAiConsentGate';

const path = '/api/ai/account-preferences';
const stored = () => apiGet<AiAccountPolicy>(path);
const settings = () => useAiSettingsStore.getState();
const notices: string[] = [];

beforeEach(async () => {
  await signInNewAccount();
  notices.length = 0;
  setNoticeDisplay(({ title }) => notices.push(title));
});
afterEach(() => controlServer({ clear: true }));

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
  await apiPut(path, { enabled: true, consentVersion: AI_CONSENT_VERSION });
  await render(<AccountAiConsentGate />);
  await expect.poll(() => settings().accountPolicyLoaded).toBe(true);
  requestLog.length = 0;
  await controlServer({
    fault: { path, method: 'GET', kind: 'delay', ms: 300, times: 1 },
  });
  window.dispatchEvent(new Event('focus'));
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
    await apiPut(path, { enabled: true, consentVersion: AI_CONSENT_VERSION });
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
  await apiPut(path, { enabled: true, consentVersion: AI_CONSENT_VERSION });
  await updatePreferences({ ai: { enabled: false, updatedAt: 900 } });
  await controlServer({ fault: { path, method: 'GET', kind: 'delay', ms: 500, times: 1 } });
  await render(<AccountAiConsentGate />);
  const stop = keepAccountSettings(useAuthStore.getState().user?.id ?? 0);
  await expect.poll(() => settings().enabled).toBe(false);
  await expect.poll(() => settings().enabled).toBe(true);
  window.dispatchEvent(new Event('focus'));
  await new Promise((resolve) => setTimeout(resolve, 300));
  stop();
  expect((await stored()).enabled).toBe(true);
});
