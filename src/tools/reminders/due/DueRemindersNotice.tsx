import { useEffect, useRef } from 'react';
import { Link } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { whenLineIsFree } from '@/messaging/api/readFirst';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import type { Reminder } from '@/tools/reminders/reminderTitles';
import { loadPatiently } from '@/ui/controls/loadPatiently';
import { BellIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { NewsCard, NewsWords, newsLink } from '@/ui/overlays/NewsCard';
import { dismissDueReminders, dueRemindersWereSeen, useDueReminders } from './dueRemindersStore';
import { dueTitle } from './dueTexts';

/** How long it stays after its person has done anything: it lies over what they want to press next. */
const STAYS_FOR = 8000;
/** Whoever is there has seen it after so long, unless they load the page anew at once. */
const GLANCE = 2000;
const signsOfLife = ['pointerdown', 'keydown', 'wheel'];

/** By a dialog or a call. */
function isCovered(notice: HTMLElement): boolean {
  const { x, y, width, height } = notice.getBoundingClientRect();
  return !notice.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

/** Stays until somebody is there who can have seen it. */
function Card({ due }: { due: readonly Reminder[] }) {
  const card = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const gone = new AbortController();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const lookFor = (seen: number) => {
      timer = setTimeout(() => {
        const { current: shown } = card;
        if (shown === null || document.hidden || isCovered(shown)) return lookFor(seen);
        dueRemindersWereSeen();
        const isOver = seen + GLANCE >= STAYS_FOR && !shown.matches(':focus-within');
        if (isOver) dismissDueReminders();
        else lookFor(seen + GLANCE);
      }, GLANCE);
    };
    for (const sign of signsOfLife) {
      const start = () => timer ?? lookFor(0);
      addEventListener(sign, start, { capture: true, passive: true, signal: gone.signal });
    }
    return () => {
      gone.abort();
      clearTimeout(timer);
    };
  }, []);

  return (
    <NewsCard ref={card} onDismiss={dismissDueReminders}>
      <Link to="/chat?reminders=1" className={newsLink} onClick={dismissDueReminders}>
        <BellIcon className="toast-icon" />
        <NewsWords title={isolateNumbers(dueTitle(due))}>
          <span className="text-accent-ink text-sm">{translate('View reminders')}</span>
        </NewsWords>
      </Link>
    </NewsCard>
  );
}

/** Tells of reminders that have come due. */
export function DueRemindersNotice() {
  useLanguage();
  const userId = useAuthStore(({ user }) => user?.id);
  const { due } = useDueReminders();

  useEffect(() => {
    const session = currentSession(userId);
    if (session === null) return;
    const leaving = new AbortController();
    const load = async () => {
      await whenLineIsFree();
      return import('./watchDueReminders');
    };
    loadPatiently(load).then(
      ({ watchDueReminders }) => watchDueReminders(session, leaving.signal),
      () => undefined,
    );
    return () => {
      leaving.abort();
      // What is told to one account must not greet the next.
      dismissDueReminders();
    };
  }, [userId]);

  return (
    // Below the head of a screen, whose way back it would cover.
    <div aria-live="polite" className="absolute inset-x-0 top-15 mx-auto max-w-100">
      {due.length > 0 && <Card key={due.map(({ id }) => id).join()} due={due} />}
    </div>
  );
}
