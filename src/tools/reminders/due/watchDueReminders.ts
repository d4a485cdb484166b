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
import { dueRemindersWereSeen, useDueReminders } from './dueRemindersStore';
import { dueTitle } from './dueTexts';
import { takeTurns } from './takeTurns';
import { ToldReminders } from './toldReminders';

/** Other devices set reminders too, and nobody tells of it. */
const REFRESH = 300_000;
/** "In 15 minutes" is the earliest time that is offered for a new one. */
const REFRESH_UNSEEN = 900_000;
/** While a device sleeps its timers stand still, so they are short. */
const LONGEST_WAIT = 60_000;
/** What another device has just done is known for so long. */
const FRESH = 10_000;
const PATIENCE = 10_000;
/** Whoever leaves one tab for another looks at the app again after so long. */
const CHANGE_OF_TABS = 500;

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
    renotify: true,
    data: { type: 'reminder', url: '/chat?reminders=1' },
  });
}

const isSame = (a: ReminderRecord, b: ReminderRecord) => a.id === b.id && a.due_at === b.due_at;

/**
 * Tells people when a reminder comes due, in one tab of this device, until the signal. What nobody has seen is told
 * again: by the tab that somebody looks at next, by the system, or after the next start.
 */
export function watchDueReminders({ userId, ended }: Session, stopped: AbortSignal): void {
  const signal = AbortSignal.any([ended, stopped]);
  if (signal.aborted) return;
  const told = new ToldReminders(userId, signal);
  const turn = takeTurns(`osmire-reminders:${userId}`, signal, look);
  const list = new QueryObserver<ReminderRecord[]>(queryClient, {
    queryKey: ['reminders', 'due', userId],
    queryFn: (query) => readRecords(query.signal),
  });
  const known = () => list.getCurrentResult().data ?? [];
  const shown = () => useDueReminders.getState().due;
  let readAt = Date.now();
  let next: ReturnType<typeof setTimeout> | undefined;
  let withdraw = () => {};

  /** Either way: somebody may have set the clock back. */
  const isOlderThan = (age: number) => Math.abs(Date.now() - readAt) >= age;

  function period(): number {
    if (!isVisible()) return REFRESH_UNSEEN;
    // What stands on the screen may be done on another device.
    return shown().length > 0 ? LONGEST_WAIT : REFRESH;
  }

  async function readAgain(): Promise<void> {
    readAt = Date.now();
    await settledWithin(PATIENCE, list.refetch());
  }

  const findNews = () => told.findNews(known(), Date.now());
  const isShown = (record: ReminderRecord) => shown().some((each) => isSame(each, record));

  function keepShown(isKept: (reminder: Reminder) => boolean): void {
    const left = shown().filter(isKept);
    if (left.length < shown().length) useDueReminders.setState({ due: left });
  }

  async function tell(): Promise<void> {
    if (findNews().length === 0) return turn.end();
    if (!(await canTell())) {
      const unseen = findNews();
      keepShown((reminder) => !unseen.some((each) => isSame(each, reminder)));
      return turn.end();
    }
    if (!turn.isOwn()) return turn.ask();
    if (isVisible() && findNews().every(isShown)) return;
    // Another device may have done or snoozed it.
    if (isOlderThan(FRESH)) await readAgain();
    const opened = await openTitles(findNews().filter((record) => !isShown(record)));
    if (!isVisible()) await new Promise((resolve) => setTimeout(resolve, CHANGE_OF_TABS));
    if (signal.aborted) return;
    if (findNews().length === 0 || !(await canTell())) return look();
    const due = [...shown(), ...opened];
    useDueReminders.setState({ due, isSeen: false });
    if (isVisible()) return;
    withdraw = notify(due);
    dueRemindersWereSeen();
  }

  /** What was done or snoozed meanwhile is no news any more. */
  function dropClosed(): void {
    const open = known().filter(isOpen);
    keepShown((reminder) => open.some((each) => isSame(each, reminder)));
  }

  function awaitNext(): void {
    clearTimeout(next);
    const now = Date.now();
    const { dndUntil } = useChatPrefsStore.getState();
    const times = known()
      .filter(isOpen)
      .map(({ due_at }) => Date.parse(due_at));
    const ahead = [...times, dndUntil ?? 0].filter((time) => time > now);
    next = setTimeout(look, Math.min(...ahead.map((time) => time - now), LONGEST_WAIT));
  }

  let looking = Promise.resolve();
  function look(): void {
    looking = looking
      .then(async () => {
        if (signal.aborted) return;
        // A page that could not tell of it does not ask.
        if (isOlderThan(period()) && (await canTell())) await readAgain();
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
    useDueReminders.subscribe(({ due, isSeen }, before) => {
      if (isSeen && !before.isSeen) {
        told.note(due, known(), Date.now());
        look();
      }
      if (due.length === 0) withdraw();
    }),
  ];
  document.addEventListener('visibilitychange', look, { signal });
  signal.addEventListener('abort', () => {
    clearTimeout(next);
    withdraw();
    for (const end of endings) end();
  });
  // The list may be known already.
  look();
}
