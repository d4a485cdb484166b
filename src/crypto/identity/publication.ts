import { isApiError } from '@/api/errors';
import { onPageEvent } from '@/lib/pageEvents';
import { repeatable } from '@/lib/repeatable';
import { currentSession, type Session } from '@/session/session';
import { type AccountIdentity, loadIdentity } from './keystore';

/*
 * One failed request must not cost an account its backup, or the people who want to write to it. What has not reached the
 * server is remembered, and goes on with the next connection and after a pause, until it is there or has been refused.
 * What a page leaves undone when it closes, the next start finds missing.
 */

type Subject = 'backup' | 'prekeys' | 'device';
/** Throws for as long as the server does not have it. */
type Publish = (identity: AccountIdentity) => Promise<unknown>;

interface Publication {
  session: Session;
  startedAt: number;
  state: 'waiting' | 'there' | 'refused';
  run: () => Promise<void>;
  timer?: ReturnType<typeof setTimeout>;
}

const FIRST_PAUSE = 2000;
const LONGEST_PAUSE = 60_000;

const publications = new Map<Subject, Publication>();

/** Resolves after the first attempt, whatever comes of it. A later call for the same subject takes its place. */
export async function publishUntilThere(
  userId: number,
  subject: Subject,
  publish: Publish,
): Promise<void> {
  const session = currentSession(userId);
  if (session === null) return;
  let pause = FIRST_PAUSE;
  const isOver = () => session.ended.aborted || publications.get(subject) !== publication;

  async function attempt(): Promise<void> {
    clearTimeout(publication.timer);
    if (isOver() || publication.state !== 'waiting') return;
    try {
      const identity = await loadIdentity(userId);
      if (identity !== undefined && !isOver()) await publish(identity);
      publication.state = 'there';
    } catch (error) {
      if (isOver()) return;
      if (isApiError(error) && !error.isRetryable) {
        publication.state = 'refused';
        return;
      }
      publication.timer = setTimeout(publication.run, pause);
      pause = Math.min(2 * pause, LONGEST_PAUSE);
    }
  }

  const publication: Publication = {
    session,
    startedAt: Date.now(),
    state: 'waiting',
    run: repeatable(attempt),
  };
  clearTimeout(publications.get(subject)?.timer);
  publications.set(subject, publication);
  await publication.run();
}

/** What has become of a subject since the account was signed in on this page. */
export function publicationOf(
  userId: number,
  subject: Subject,
): Readonly<Pick<Publication, 'startedAt' | 'state'>> | undefined {
  const publication = publications.get(subject);
  return publication?.session === currentSession(userId) ? publication : undefined;
}

onPageEvent('osmire:connected', () => {
  for (const { run } of publications.values()) void run();
});
