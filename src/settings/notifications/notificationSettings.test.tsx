import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { enterAndroidShell, leaveAndroidShell } from '@/testing/androidShell';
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

test('without the shell the page says what is missing', async () => {
  await open(true);
  const missing = 'Update Android System WebView to enable native notifications.';
  await expect.element(page.getByText(missing)).toBeVisible();
  await page.getByRole('button', { name: 'Android notification settings' }).click();
  await expect
    .poll(() => notices)
    .toEqual([expect.stringMatching(`^Notification settings · \\w+: ${missing}`)]);
});
