import { isSocketConnected } from '@/api/socket';
import { keepReachable } from '@/crypto/identity/activation';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { keepBackedUp } from '@/crypto/identity/keepBackedUp';
import { publicationOf } from '@/crypto/identity/publication';
import { isReachable } from '@/crypto/prekeys/upkeep';
import { onPageEvent } from '@/lib/pageEvents';
import { repeatable } from '@/lib/repeatable';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;
const PATIENCE = 5 * MINUTE;

/** Whether others may be unable to begin a conversation with this account, and nothing tells its person. */
function mayBeCutOff(userId: number): boolean {
  const { signingKeyConflict, signingKeyNeedsReauth } = useE2eeStore.getState();
  // For the password there is a prompt.
  if (signingKeyNeedsReauth) return false;
  return signingKeyConflict || publicationOf(userId, 'prekeys')?.state !== 'there';
}

/** `startedAt` is when they were last looked after here. */
async function renewAfterADay(userId: number, startedAt: number): Promise<void> {
  const isRunning = publicationOf(userId, 'prekeys')?.state === 'waiting';
  if (isRunning || Math.abs(Date.now() - startedAt) < DAY) return;
  await keepBackedUp(userId);
  await keepReachable(userId);
}

/**
 * Every start of a page renews the keys with which others begin to write to this account. A page that stays open for
 * weeks does so once a day, and one that began without the server does so soon after it has found it. Whoever is
 * connected and still cannot be reached is told.
 */
export function keepPrekeys(signal: AbortSignal): void {
  let cutOffSince: number | null = null;
  let isTold = false;

  const look = repeatable(async () => {
    const session = currentSession();
    const hasKeys = useE2eeStore.getState().status === 'unlocked';
    if (session === null || !hasKeys || session.user.encryptionMode === 'standard') return;
    if (!isSocketConnected()) {
      cutOffSince = null;
      return;
    }
    const { userId } = session;
    await renewAfterADay(userId, publicationOf(userId, 'prekeys')?.startedAt ?? 0);
    if (!mayBeCutOff(userId)) {
      cutOffSince = null;
      if (isTold) {
        toast.success(
          'Encryption finished setting up',
          'People can start new encrypted chats with you again.',
        );
      }
      isTold = false;
      return;
    }
    cutOffSince ??= Date.now();
    const isTime = Date.now() - cutOffSince >= PATIENCE && document.visibilityState === 'visible';
    if (isTold || !isTime) return;
    // Until the same time has passed again, there is nothing new to hear.
    cutOffSince = Date.now();
    if ((await isReachable(userId)) || session.ended.aborted) return;
    isTold = true;
    toast.error(
      'Nobody can start a new chat with you yet',
      useE2eeStore.getState().signingKeyConflict
        ? 'Another encryption identity is registered for your account. Open Settings → Security to check encryption on this device.'
        : 'Your encryption keys have not reached the server. Osmire keeps trying; your existing chats are unaffected.',
    );
  });
  // Whoever comes back after a month wants new keys at once: letters for the old ones are on their way.
  const comeBack = () => {
    const session = currentSession();
    const known = session && publicationOf(session.userId, 'prekeys');
    if (session && known) void renewAfterADay(session.userId, known.startedAt);
  };
  onPageEvent('osmire:connected', comeBack, signal);
  const timer = setInterval(look, MINUTE);
  signal.addEventListener('abort', () => clearInterval(timer));
}
