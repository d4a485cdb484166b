import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import * as sounds from '@/appearance/sounds';
import type { DialogSummary } from '@/contract/dialogs';
import type { CurrentUser } from '@/contract/users';
import { showReadInDialogList } from '@/messaging/dialogs/dialogNews';
import { coverPage } from '@/page/pageCover';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { useAuthStore } from '@/session/authStore';
import { leaveAccount } from '@/session/leaveAccount';
import { createTestDialog } from '@/testing/conversations';
import { deliver, reactionTo, writeMessage } from '@/testing/encryptedMessages';
import { testMessage } from '@/testing/messages';
import { openOtherTab } from '@/testing/otherTab';
import { registerPerson } from '@/testing/people';
import { useMessageBannerStore } from './messageBannerStore';
import { noteMissedMessage } from './missedMessages';
import { notifyIncomingMessage } from './notifyIncomingMessage';
import { openNotification, showSystemNotification } from './systemNotifications';
import { isSeenElsewhere } from './visiblePages';

vi.mock('@/appearance/sounds', { spy: true });

const prefs = useChatPrefsStore;
const message = testMessage({ dialogId: 7, content: 'See you at five' });
const banner = () => useMessageBannerStore.getState().current?.body;
const tones = () => vi.mocked(sounds.playReceiveTone).mock.calls.length;
const ownAddress = location.pathname;

const knowChannels = () =>
  queryClient.setQueryData(
    queryKeys.dialogs,
    [7, 8, 9].map((dialogId) => ({ dialogId, type: 'channel' }) as DialogSummary),
  );

beforeEach(() => {
  useAuthStore.getState().setAuthenticated({ id: 9, username: 'bea' } as CurrentUser);
  knowChannels();
  prefs.setState(prefs.getInitialState());
  useMessageBannerStore.getState().dismiss();
  vi.clearAllMocks();
});

afterEach(() => {
  history.replaceState(null, '', ownAddress);
  vi.restoreAllMocks();
});

const nothing = () => undefined;
test.each([
  ['a text', nothing, nothing, 'See you at five', 1],
  ['previews off', () => prefs.getState().setNotifPreviews(false), nothing, 'New message', 1],
  ['muted', () => prefs.getState().toggleMute(7), nothing, undefined, 0],
  ['do not disturb', () => prefs.getState().setDnd(1), nothing, undefined, 0],
  ['on screen', () => history.replaceState(null, '', '/chat/7'), nothing, undefined, 1],
  ['opened meanwhile', nothing, () => history.replaceState(null, '', '/chat/7'), undefined, 1],
  ['read on another device meanwhile', nothing, () => showReadInDialogList(7), undefined, 1],
  ['muted meanwhile', nothing, () => prefs.getState().toggleMute(7), undefined, 1],
  [
    'previews off meanwhile',
    nothing,
    () => prefs.getState().setNotifPreviews(false),
    'New message',
    1,
  ],
  [
    'signed out meanwhile',
    nothing,
    () => useAuthStore.getState().setUnauthenticated(),
    undefined,
    1,
  ],
])('%s', async (_, before, meanwhile, expected, expectedTones) => {
  before();
  const announced = notifyIncomingMessage(message);
  meanwhile();
  await announced;
  expect([banner(), tones()]).toEqual([expected, expectedTones]);
});

test('what arrives in the open conversation behind a call is told', async () => {
  history.replaceState(null, '', '/chat/7');
  const uncover = coverPage(nothing);
  await notifyIncomingMessage(message);
  uncover();
  expect(banner()).toBe('See you at five');
});

test('a hidden page tells the system, also of the conversation that was left open, until it is read', async () => {
  const shown = vi.fn();
  const close = vi.fn();
  class FakeNotification {
    static permission = 'granted';
    close = close;
    constructor(...args: unknown[]) {
      shown(...args);
    }
  }
  vi.stubGlobal('Notification', FakeNotification);
  history.replaceState(null, '', '/chat/7');
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  await notifyIncomingMessage({ ...message, content: 'کارت: 6037-9911-1234-5678' });
  visibility.mockReturnValue('visible');
  await notifyIncomingMessage(message);
  showReadInDialogList(8);
  expect(close).not.toHaveBeenCalled();
  showReadInDialogList(7);
  expect(close).toHaveBeenCalledOnce();
  vi.unstubAllGlobals();
  const options = {
    body: 'کارت: \u20666037-9911-1234-5678\u2069',
    tag: 'osmire-dialog-7',
    // The next one of this conversation is heard as well.
    renotify: true,
    data: { type: 'message', dialogId: 7 },
  };
  expect(shown.mock.calls).toEqual([['Ada', options]]);
  expect(banner()).toBeUndefined();
});

test('a press on a notification opens what it tells of, for the account that it was shown to', () => {
  const pressed: (() => void)[] = [];
  class FakeNotification {
    static permission = 'granted';
    close = () => undefined;
    set onclick(press: () => void) {
      pressed.push(press);
    }
  }
  vi.stubGlobal('Notification', FakeNotification);
  showSystemNotification('Ada', 'See you at five', 7);
  openNotification({
    title: 'Bread',
    body: '',
    tag: 'osmire-reminders',
    data: { type: 'reminder', url: '/chat?reminders=1' },
  });
  vi.unstubAllGlobals();
  const opened = pressed.map((press) => {
    press();
    return location.pathname + location.search;
  });
  expect(opened).toEqual(['/chat/7', '/chat?reminders=1']);
  useAuthStore.getState().setAuthenticated({ id: 10, username: 'cleo' } as CurrentUser);
  pressed[0]?.();
  expect(location.pathname).toBe('/chat');
});

test('somebody who was saved under another name writes under that one', async () => {
  const participant = { id: message.senderId, username: 'ada', contactName: 'My sister' };
  queryClient.setQueryData(queryKeys.dialogs, [{ dialogId: 7, participant } as DialogSummary]);
  await notifyIncomingMessage(message);
  queryClient.removeQueries({ queryKey: queryKeys.dialogs });
  expect(useMessageBannerStore.getState().current?.title).toBe('My sister');
});

test('a hidden tab is silent while somebody looks at another one, or another hidden one tells', async () => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const tab = openOtherTab();
  const there = await tab.load<typeof import('./visiblePages')>(
    '/src/messaging/notifications/visiblePages.ts',
  );
  const looking = new AbortController();
  there.shareVisibility(looking.signal);
  await expect.poll(isSeenElsewhere).toBe(true);
  await notifyIncomingMessage(message);
  expect([banner(), tones()]).toEqual([undefined, 0]);

  looking.abort();
  await expect.poll(isSeenElsewhere).toBe(false);
  const unseen = { ...message, id: message.id + 1 };
  await notifyIncomingMessage(unseen);
  expect([banner(), tones()]).toEqual(['See you at five', 1]);

  // The other one is hidden as well, and tells of the next.
  const next = { ...message, id: message.id + 2 };
  expect(await there.isFirstToTell(next.id)).toBe(true);
  await notifyIncomingMessage(next);
  expect(tones()).toBe(1);
  tab.close();
});

test('a hidden page tells of the newest message that it has missed, and the next account nothing of it', async () => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const miss = (id: number, dialogId: number, content: string) =>
    noteMissedMessage({ ...message, id: message.id + id, dialogId, content });
  miss(10, 7, 'Older');
  miss(11, 7, 'Newest');
  await expect.poll(banner).toBe('Newest');

  miss(12, 8, 'For Bea');
  await leaveAccount('replaced');
  useAuthStore.getState().setAuthenticated({ id: 10, username: 'cleo' } as CurrentUser);
  knowChannels();
  miss(13, 9, 'For Cleo');
  await expect.poll(banner).toBe('For Cleo');
  expect(tones()).toBe(2);
});

test('a preview reads what is encrypted for this person; a reaction is no news', async () => {
  const [ada, bea] = [await registerPerson(), await registerPerson()];
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const reaction = reactionTo(1);
  for (const [text, expected] of [
    ['**secret** of ||the island||', 'secret of [Spoiler]'],
    [reaction, undefined],
  ] as const) {
    const fields = await writeMessage(ada, bea, text);
    const received = await deliver(dialogId, ada, bea, fields);
    useMessageBannerStore.getState().dismiss();
    await notifyIncomingMessage(received);
    expect(banner()).toBe(expected);
  }
  await notifyIncomingMessage({ ...message, e2eeEncrypted: true, e2eeProtocol: 'OGS1' });
  expect(banner()).toBe('New message');
});
