import { useEffect } from 'react';
import { Link } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { whenLineIsFree } from '@/messaging/api/readFirst';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import { IconButton } from '@/ui/controls/IconButton';
import { loadPatiently } from '@/ui/controls/loadPatiently';
import { BellIcon, XIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { dismissDueReminders, useDueReminders } from './dueRemindersStore';
import { dueTitle } from './dueTexts';

/** Tells of reminders that have come due, and stays until its person has done something about it. */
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
    // Below the head of a screen, whose way back it would cover for as long as it stays.
    <div aria-live="polite" className="absolute inset-x-0 top-15 mx-auto max-w-100">
      {due.length > 0 && (
        <div className="toast gap-1 p-1.5">
          <Link
            to="/chat?reminders=1"
            className="flex min-w-0 flex-1 items-center gap-3 rounded-xl p-1 text-start"
            onClick={dismissDueReminders}
          >
            <BellIcon className="toast-icon" />
            <span className="min-w-0 flex-1 leading-5 *:block *:truncate *:[text-align:-webkit-match-parent]">
              <span dir="auto" className="font-semibold">
                {isolateNumbers(dueTitle(due))}
              </span>
              <span className="text-accent-ink text-sm">{translate('View reminders')}</span>
            </span>
          </Link>
          <IconButton label={translate('Dismiss notification')} onClick={dismissDueReminders}>
            <XIcon />
          </IconButton>
        </div>
      )}
    </div>
  );
}
