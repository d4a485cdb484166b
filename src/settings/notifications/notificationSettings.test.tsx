import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import {
  showSystemNotification,
  switchNotifications,
} from '@/messaging/notifications/systemNotifications';
import { enterAndroidShell, leaveAndroidShell } from '@/testing/androidShell';
import { openOtherTab } from '@/testing/otherTab';
import { signInNewAccount } from '@/testing/people';
import { setNoticeDisplay } from '@/ui/overlays/toast';
import { shownChoice } from './InAppAlertSettings';
import { NotificationSettings } from './NotificationSettings';

const notices: string[] = [];
setNoticeDisplay(({ title, description }) => notices.push([title, description].join(' · ')));

afterEach(() => {
  vi.restoreAllMocks();
  leaveAndroidShell();
  notices.length = 0;
});

const HOUR = 3_600_000;
const minutes = (count: number) => count * 60_000;

test.each([
  ['never chosen', null, 'off'],
  ['over', -1, 'off'],
  ['8 hours, just now', 8 * HOUR, '8'],
  ['8 hours, a minute ago', 8 * HOUR - minutes(1), '8'],
  ['8 hours, three minutes ago', 8 * HOUR - minutes(3), null],
])('do not disturb: %s', (_, left, choice) => {
  const now = 1_800_000_000_000;
  expect(shownChoice(left === null ? null : now + left, now)).toBe(choice);
});

async function open(fcmConfigured: boolean) {
  await signInNewAccount();
  queryClient.clear();
  queryClient.setQueryDefaults(queryKeys.notifications, { staleTime: Number.POSITIVE_INFINITY });
  queryClient.setQueryData(queryKeys.notifications, { fcmConfigured });
  await render(
    <QueryClientProvider client={queryClient}>
      <NotificationSettings />
    </QueryClientProvider>,
  );
}

test('in the Android shell push is switched on and off for this device', async () => {
  let enabled = false;
  enterAndroidShell(({ action }) => {
    if (action === 'enable') enabled = true;
    if (action === 'disable') enabled = false;
    return {
      enabled,
      asked: true,
      optedIn: enabled,
      permission: true,
      token: 't',
      appInstanceId: 'a',
    };
  });
  await open(true);
  await expect.element(page.getByText(/^Direct-chat push previews are/)).toBeVisible();
  const push = page.getByRole('switch', { name: 'Enable notifications on this device' });
  const sendTest = page.getByRole('button', { name: 'Test', exact: true });
  await expect.element(push).not.toBeChecked();
  await expect.element(sendTest).not.toBeInTheDocument();
  await push.click();
  await expect.element(push).toBeChecked();
  await sendTest.click();
  await expect.poll(() => notices.length).toBe(2);
  await push.click();
  await expect.element(push).not.toBeChecked();
  expect(notices).toEqual([
    'Notifications enabled · ',
    expect.stringMatching(/^Test failed · ./),
    'Notifications disabled · ',
  ]);
});

test('a refusal of Android is no success', async () => {
  const refused = { enabled: false, asked: true, optedIn: true, permission: false };
  enterAndroidShell(() => refused);
  await open(true);
  const push = page.getByRole('switch', { name: 'Enable notifications on this device' });
  await push.click();
  await expect.poll(() => notices).toHaveLength(1);
  expect(notices[0]).toMatch(/^Could not enable notifications · Android does not let Osmire/);
  await expect.element(push).not.toBeChecked();
});

test('who comes back from the settings of Android sees what they have changed there', async () => {
  const state = { enabled: true, asked: true, optedIn: true, permission: true };
  enterAndroidShell(() => ({ ...state }));
  await open(true);
  const push = page.getByRole('switch', { name: 'Enable notifications on this device' });
  await expect.element(push).toBeChecked();
  Object.assign(state, { enabled: false, permission: false });
  document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  await expect.element(push).not.toBeChecked();
});

test('a web view without notifications says what is missing', async () => {
  vi.stubGlobal('Notification', undefined);
  Reflect.deleteProperty(window, 'Notification');
  await open(true);
  const missing = 'Update Android System WebView to enable native notifications.';
  await expect.element(page.getByText(missing)).toBeVisible();
  await page.getByRole('button', { name: 'Android notification settings' }).click();
  await expect
    .poll(() => notices)
    .toEqual([expect.stringMatching(`^Notification settings · \\w+: ${missing}`)]);
  vi.unstubAllGlobals();
});

test('a browser is asked, and what it allows can be switched off on this device', async () => {
  const shown = vi.fn();
  class FakeNotification {
    static permission = 'default';
    static answer = 'default';
    static async requestPermission() {
      FakeNotification.permission = FakeNotification.answer;
      return FakeNotification.answer;
    }
    constructor(title: string) {
      shown(title);
    }
  }
  vi.stubGlobal('Notification', FakeNotification);
  await open(true);
  // The page itself tells, and can read what it tells of.
  await expect.element(page.getByText(/show the text of direct messages/)).toBeVisible();
  const push = page.getByRole('switch', { name: 'Enable notifications on this device' });
  const refusal = page.getByText('This browser does not let Osmire notify you.', { exact: false });
  await expect.element(push).not.toBeChecked();
  await push.click();
  // Somebody has closed the question.
  await expect
    .element(page.getByText('if it does not ask, turn this on again', { exact: false }))
    .toBeVisible();
  FakeNotification.answer = 'denied';
  await push.click();
  await expect.element(refusal).toBeVisible();
  await expect.element(push).not.toBeChecked();

  FakeNotification.permission = FakeNotification.answer = 'granted';
  window.dispatchEvent(new Event('focus'));
  await expect.element(push).toBeChecked();
  await expect.element(refusal).not.toBeInTheDocument();
  showSystemNotification('Ada', 'See you at five', 7);
  await push.click();
  await expect.element(push).not.toBeChecked();
  showSystemNotification('Bea', 'See you at six', 8);
  expect(shown.mock.calls).toEqual([['Ada']]);
  await push.click();
  await expect.element(push).toBeChecked();

  const elsewhere = openOtherTab();
  await elsewhere
    .load<typeof import('@/messaging/notifications/systemNotifications')>(
      '/src/messaging/notifications/systemNotifications.ts',
    )
    .then(({ switchNotifications }) => switchNotifications(false));
  await expect.element(push).not.toBeChecked();
  elsewhere.close();
  vi.unstubAllGlobals();
});

test('a permission that the browser takes back is gone from the switch at once', async () => {
  const browser = Object.assign(new EventTarget(), { state: 'granted' });
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue(browser as PermissionStatus);
  const allowed = { permission: 'granted' };
  vi.stubGlobal('Notification', allowed);
  switchNotifications(true);
  await open(true);
  const push = page.getByRole('switch', { name: 'Enable notifications on this device' });
  await expect.element(push).toBeChecked();
  allowed.permission = 'denied';
  browser.dispatchEvent(new Event('change'));
  await expect.element(push).not.toBeChecked();
  vi.unstubAllGlobals();
});

test('where only the service worker may notify, it does', async () => {
  class WorkerOnly {
    static permission = 'granted';
    constructor() {
      throw new TypeError('Illegal constructor');
    }
  }
  vi.stubGlobal('Notification', WorkerOnly);
  const showNotification = vi.fn();
  const registration = { showNotification } as unknown as ServiceWorkerRegistration;
  vi.spyOn(navigator.serviceWorker, 'getRegistration').mockResolvedValue(registration);
  showSystemNotification('Ada', 'See you at five', 7);
  await expect.poll(() => showNotification.mock.calls.length).toBe(1);
  const target = { type: 'message', dialogId: 7 };
  expect(showNotification).toHaveBeenCalledWith('Ada', expect.objectContaining({ data: target }));
  vi.unstubAllGlobals();
});
