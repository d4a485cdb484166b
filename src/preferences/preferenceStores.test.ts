/*
 * Checks the stores behind the preferences, the composer and direct connections through their
 * public actions. The tests run on the shared store instances and on `localStorage` itself, so
 * state passes from one test to the next unless a test resets it, and a new test must set up what
 * it relies on. Several cases play another tab or a freshly loaded page by writing to storage or
 * to a store directly, past the actions.
 */
import { expect, test, vi } from 'vitest';
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { useAiSettingsStore } from './aiSettingsStore';
import { canNotify, useChatPrefsStore } from './chatPrefsStore';
import { useHiddenMessagesStore } from './hiddenMessagesStore';

/** How often a store tells its readers of a change while the action runs. */
function changesDuring(
  store: { subscribe: (listener: () => void) => () => void },
  act: () => void,
) {
  // Zustand calls its listeners synchronously, so what `act` changes has been counted by the time
  // it returns; work that it leaves for later is not.
  const listener = vi.fn();
  const stop = store.subscribe(listener);
  act();
  stop();
  return listener.mock.calls.length;
}

test('values from the server that are known already notify nobody', () => {
  const prefs = useChatPrefsStore.getState();
  // Of these four IDs just 3 and 7 are positive whole numbers, and the check below expects exactly
  // those two to be kept.
  const notifications = { mutedDialogIds: [3, -1, 2.5, 7], dndUntil: null, previews: false };
  const policy = { enabled: true, consentVersion: '2', decided: true };
  const apply = () => {
    prefs.applySyncedNotifications(notifications);
    prefs.applySyncedChat({ archivedDialogIds: [4] });
    useAiSettingsStore.getState().applyAccountPolicy(policy);
    useAiSettingsStore.getState().applyAccountPolicy({ ...policy, enabled: false });
    useHiddenMessagesStore.getState().merge([8, 9]);
  };
  // The first run makes the values known. The counts that follow are about repeating them.
  apply();
  expect(useChatPrefsStore.getState().muted).toEqual({ 3: true, 7: true });
  expect(changesDuring(useChatPrefsStore, apply)).toBe(0);
  expect(changesDuring(useHiddenMessagesStore, apply)).toBe(0);
  // `apply` would not do here: it hands over an enabled policy and then a disabled one, so the
  // store may rightly change. This repeats the last value alone.
  const same = () =>
    useAiSettingsStore.getState().applyAccountPolicy({ ...policy, enabled: false });
  expect(changesDuring(useAiSettingsStore, same)).toBe(0);
});

test('do-not-disturb ends by itself', () => {
  vi.useFakeTimers();
  useChatPrefsStore.getState().setDnd(8);
  expect(canNotify(1)).toBe(false);
  // `setDnd` takes hours: 8 × 3,600,000 ms is 28,800,000 ms. The fake timers move the clock along
  // with them, and at the very end of the period notifications are allowed again.
  vi.advanceTimersByTime(8 * 3_600_000);
  expect(canNotify(1)).toBe(true);
  useChatPrefsStore.getState().toggleMute(1);
  expect(canNotify(1)).toBe(false);
  vi.useRealTimers();
});

test('switching AI off forgets every consent for good', () => {
  const settings = useAiSettingsStore.getState();
  settings.grantAllE2eeConsent([5, 6]);
  // Switching on again must not bring back the consents for 5 and 6, while detection does return
  // to its default.
  settings.setEnabled(false);
  settings.setEnabled(true);
  expect(useAiSettingsStore.getState()).toMatchObject({
    enabled: true,
    smartActionDetection: true,
    e2eeConsent: {},
  });
});

test('detection that somebody has turned off stays off in a new page, and whatever they allow', () => {
  const settings = () => useAiSettingsStore.getState();
  const policy = { enabled: true, consentVersion: '2', decided: true };
  settings().setEnabled(false);
  // Starts from detection that is on, so that the "off" below can come from nothing but the
  // explicit switch.
  settings().applyAccountPolicy(policy);
  expect(settings().smartActionDetection).toBe(true);
  settings().setSmartActionDetection(false);
  // Stands in for a new page, where the policy of the account has not arrived yet.
  useAiSettingsStore.setState({ accountPolicyLoaded: false });
  const allowing = {
    policy: () => settings().applyAccountPolicy(policy),
    note: () => settings().enableForDialog(5),
    reminder: () => settings().grantE2eeConsent(6),
    all: () => settings().setAllowAllDialogs(true),
  };
  // The four ways of allowing run one after another without a reset, and `name` tells which of
  // them failed.
  for (const [name, allow] of Object.entries(allowing)) {
    allow();
    expect(settings().smartActionDetection, name).toBe(false);
  }
});

test.each([
  [
    'an earlier version',
    { version: 3, state: { backend: 'device', tone: 'funny', smartActionDetection: false } },
    { backend: 'online', tone: 'funny', smartActionDetection: true, level: 3 },
  ],
  [
    'a damaged record',
    {
      version: 4,
      state: { e2eeConsent: null, level: '5', tone: 'formal', accountPolicyLoaded: true },
    },
    { e2eeConsent: {}, level: 3, tone: 'formal', accountPolicyLoaded: false },
  ],
  [
    'a release that kept a "no" in the switch alone',
    { version: 4, state: { enabled: false, accountConsentVersion: '1' } },
    { enabled: false, wantedInAll: false },
  ],
  [
    'a page that has asked, and got no answer',
    { version: 4, state: { enabled: false, wantedInAll: null } },
    { enabled: false, wantedInAll: null },
  ],
])('the AI settings come back from %s', async (_, stored, expected) => {
  // The reset comes before the record is written: a persisted store saves itself on `setState` and
  // would overwrite the prepared one.
  useAiSettingsStore.setState(useAiSettingsStore.getInitialState());
  localStorage.setItem('osmire.ai.suggest', JSON.stringify(stored));
  await useAiSettingsStore.persist.rehydrate();
  expect(useAiSettingsStore.getState()).toMatchObject(expected);
});

test('the composer answers one message or edits one, never both', () => {
  const message = { id: 1 } as never;
  useChatUiStore.getState().setReplyTarget(message);
  useChatUiStore.getState().setEditTarget(message);
  expect(useChatUiStore.getState()).toMatchObject({ replyTarget: null, editTarget: message });
});

test('a direct connection keeps each message once, and the newest 500', () => {
  const { sendLocal, receive } = useDirectConnectStore.getState();
  // Both calls carry the ID `a`: the second moves `lastActivityAt` from 1 to 2 but adds no
  // message.
  sendLocal('a', 'first', 1);
  sendLocal('a', 'first', 2);
  expect(useDirectConnectStore.getState()).toMatchObject({ lastActivityAt: 2 });
  expect(useDirectConnectStore.getState().messages).toHaveLength(1);
  // With `a` that makes 501 messages, one above the limit, so the oldest has to go and `b0` to
  // `b499` remain.
  for (let i = 0; i < 500; i += 1) receive(`b${i}`, '', 3, 'Mina');
  expect(useDirectConnectStore.getState().messages.map(({ id }) => id)).not.toContain('a');
  expect(useDirectConnectStore.getState().messages).toHaveLength(500);
});

test('what another tab has hidden stays hidden', () => {
  const { clear, hide } = useHiddenMessagesStore.getState();
  clear();
  // A page gets no storage event for its own writes, so `hide` has to read the record itself to
  // arrive at 5 and 6.
  localStorage.setItem('osmire.hidden.v1', '[5]');
  hide(6);
  expect([...useHiddenMessagesStore.getState().hidden]).toEqual([5, 6]);
  clear();
});

test('a call that changes nothing leaves alone what another tab has just stored', () => {
  const { setDnd, setShareTyping, setEnterSends } = useChatPrefsStore.getState();
  setDnd(1);
  const stored = () => localStorage.getItem('osmire.chatprefs') ?? '';
  const theirs = stored().replace('"notifPreviews":true', '"notifPreviews":false');
  localStorage.setItem('osmire.chatprefs', theirs);
  setShareTyping(useChatPrefsStore.getState().shareTyping);
  expect(stored()).toBe(theirs);
  // A real change for contrast: now the store must write its record.
  setEnterSends(!useChatPrefsStore.getState().enterSends);
  expect(stored()).not.toBe(theirs);
});
