import { QueryObserver } from '@tanstack/react-query';
import { queryClient } from '@/api/queryClient';
import type { ReminderRecord } from '@/contract/reminders';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { translate } from '@/i18n/translate';
import { settledWithin } from '@/lib/settledWithin';
import {
  areNotificationsOn,
  openNotification,
} from '@/messaging/notifications/systemNotifications';
import { isSeenElsewhere } from '@/messaging/notifications/visiblePages';
import { isDndActive, useChatPrefsStore } from '@/preferences/chatPrefsStore';
import type { Session } from '@/session/session';
import { isOpen } from '@/tools/reminders/reminderList';
import { openTitles, readRecords } from '@/tools/reminders/reminderService';
import type { Reminder } from '@/tools/reminders/reminderTitles';
import { useDueReminders } from './dueRemindersStore';
import { dueTitle } from './dueTexts';
import { ToldReminders } from './toldReminders';

/** Other devices set reminders too, and nobody tells of it. */
const REFRESH = 60_000;
const REFRESH_UNSEEN = 300_000;
/** Each weighs 3 kB: longer lists are read less often. */
const SHORT_LIST = 20;
const PATIENCE = 10_000;

const isVisible = () => document.visibilityState === 'visible';

/** A page that nobody sees leaves it to the one that somebody looks at. */
async function canTell(): Promise<boolean> {
  if (isDndActive() || useE2eeStore.getState().status !== 'unlocked') return false;
  return isVisible() || (areNotificationsOn() && !(await isSeenElsewhere()));
}

function notify(due: readonly Reminder[]): () => void {
  const { notifPreviews } = useChatPrefsStore.getState();
  return openNotification({
    title: notifPreviews || due.length > 1 ? dueTitle(due) : translate('A reminder is due'),
    body: translate('View reminders'),
    tag: 'osmire-reminders',
    data: { type: 'reminder', url: '/chat?reminders=1' },
  });
}

/** Tells people when a reminder comes due, in one tab of this device, until the signal. */
export function watchDueReminders({ userId, ended }: Session, stopped: AbortSignal): void {
  const signal = AbortSignal.any([ended, stopped]);
  if (signal.aborted) return;
  const told = new ToldReminders(userId);
  const list = new QueryObserver<ReminderRecord[]>(queryClient, {
    queryKey: ['reminders', 'due', userId],
    queryFn: (query) => readRecords(query.signal),
  });
  const known = () => list.getCurrentResult().data ?? [];
  let readAt = Date.now();
  const period = () =>
    isVisible()
      ? Math.min(REFRESH * Math.max(1, known().length / SHORT_LIST), REFRESH_UNSEEN)
      : REFRESH_UNSEEN;
  let next: ReturnType<typeof setTimeout> | undefined;
  let withdraw = () => {};

  async function readAgain(): Promise<void> {
    readAt = Date.now();
    await settledWithin(PATIENCE, list.refetch());
  }

  async function tell(): Promise<void> {
    if (told.findNews(known(), Date.now()).length === 0 || !(await canTell())) return;
    // Another device may have done or snoozed it.
    await readAgain();
    await navigator.locks.request(`osmire-reminders:${userId}`, { signal }, async () => {
      const records = known();
      const news = told.findNews(records, Date.now());
      if (news.length === 0 || !(await canTell())) return;
      const opened = await openTitles(news);
      if (signal.aborted) return;
      told.note(records, Date.now());
      const due = [...useDueReminders.getState().due, ...opened];
      useDueReminders.setState({ due });
      if (!isVisible()) withdraw = notify(due);
    });
  }

  /** What was done or snoozed meanwhile is no news any more. */
  function dropClosed(): void {
    const open = new Map(known().map((record) => [record.id, isOpen(record) && record.due_at]));
    const { due } = useDueReminders.getState();
    const left = due.filter(({ id, due_at }) => open.get(id) === due_at);
    if (left.length < due.length) useDueReminders.setState({ due: left });
  }

  function awaitNext(): void {
    clearTimeout(next);
    const now = Date.now();
    const { dndUntil } = useChatPrefsStore.getState();
    const times = known()
      .filter(isOpen)
      .map(({ due_at }) => Date.parse(due_at));
    const ahead = [...times, dndUntil ?? 0].filter((time) => time > now);
    const wait = Math.min(readAt + period(), ...ahead) - now;
    next = setTimeout(look, Math.min(Math.max(0, wait), period()));
  }

  let looking = Promise.resolve();
  function look(): void {
    looking = looking
      .then(async () => {
        if (signal.aborted) return;
        // Either way: somebody may have set the clock back.
        if (Math.abs(Date.now() - readAt) >= period()) await readAgain();
        dropClosed();
        await tell();
      })
      .catch(() => undefined)
      .finally(() => {
        if (!signal.aborted) awaitNext();
      });
  }

  const endings = [
    list.subscribe(look),
    useE2eeStore.subscribe(({ status }, before) => {
      if (status !== before.status) look();
    }),
    useChatPrefsStore.subscribe(({ dndUntil }, before) => {
      if (dndUntil !== before.dndUntil) look();
    }),
    useDueReminders.subscribe(({ due }) => {
      if (due.length === 0) withdraw();
    }),
  ];
  document.addEventListener('visibilitychange', look, { signal });
  signal.addEventListener('abort', () => {
    clearTimeout(next);
    withdraw();
    for (const end of endings) end();
  });
}
