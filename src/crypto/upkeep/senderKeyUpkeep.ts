/*
 * Answers other members' requests for group keys and imports the keys that wait for this account.
 * Both jobs run at the start, every 30 seconds, when the private key changes and when the
 * encryption epoch changes; socket events trigger the matching job in between. Each job reads the
 * current session and keys when it runs and does nothing without them, so a locked account just
 * waits for a later round. The signal ends the timer and the subscriptions.
 */
import { isSocketConnected, type SocketHandlers } from '@/api/socket';
import type { SenderKeyRequest } from '@/contract/encryption';
import {
  clearSenderKeyFetchCooldowns,
  processAllSenderKeyDistributions,
} from '@/crypto/group/senderKeyReceipt';
import { resendSenderKeyToMember } from '@/crypto/group/senderKeyRequests';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { ownKeys } from '@/crypto/identity/ownKeys';
import { getSenderKeyRequests } from '@/crypto/keyServer';
import { isPositiveId } from '@/lib/ids';
import { onPageEvent, sendPageEvent } from '@/lib/pageEvents';
import { repeatable } from '@/lib/repeatable';
import { currentUserId } from '@/session/authStore';
import { currentSession } from '@/session/session';

const INTERVAL = 30_000;

async function answerSenderKeyRequest(request: SenderKeyRequest): Promise<void> {
  const session = currentSession();
  const keys = ownKeys(session);
  // The request stays on the server until it is answered.
  if (session === null || keys === null) return;
  // A failed resend is swallowed, so it does not keep the requests after it from being answered.
  await resendSenderKeyToMember(keys, session.userId, request).catch(() => undefined);
}

async function importSenderKeys(): Promise<void> {
  const session = currentSession();
  const keys = ownKeys(session);
  if (session === null || keys === null) return;
  const imported = await processAllSenderKeyDistributions(keys, session.userId);
  // Nothing new means no event, or listeners would be woken every 30 seconds for nothing.
  if (imported === 0) return;
  // Comes before the event, so listeners that fetch a key in response are not held back by an old
  // cooldown.
  clearSenderKeyFetchCooldowns(session.userId);
  sendPageEvent('osmire:group-sender-keys-changed');
}

interface SenderKeyUpkeep {
  /** Answers who asks for a key and collects the keys that wait. */
  run: () => void;
  events: SocketHandlers;
}

/** Keeps the keys of groups moving between their members, until the signal. */
export function keepSenderKeys(signal: AbortSignal): SenderKeyUpkeep {
  const answerRequests = repeatable(async () => {
    if (signal.aborted || !isSocketConnected()) return;
    const { requests } = await getSenderKeyRequests();
    for (const request of requests) {
      // Looked at before each request, since the signal may come while an earlier one is being
      // answered.
      if (signal.aborted) return;
      await answerSenderKeyRequest(request);
    }
  });
  const refreshKeys = repeatable(async () => {
    if (!signal.aborted) await importSenderKeys();
  });
  const run = () => {
    void answerRequests();
    void refreshKeys();
  };

  const timer = setInterval(run, INTERVAL);
  // Rounds without keys did nothing, so a private key that has just arrived starts one at once.
  // Other changes of the store are ignored.
  const unsubscribe = useE2eeStore.subscribe((now, before) => {
    if (now.privateKey !== before.privateKey) run();
  });
  signal.addEventListener('abort', () => {
    clearInterval(timer);
    unsubscribe();
  });
  onPageEvent('osmire:e2ee-epoch-changed', run, signal);
  // The interval first fires after 30 seconds; this covers what is waiting already.
  run();
  return {
    run,
    events: {
      group_sender_key_requested: answerSenderKeyRequest,
      // Only the named conversation's cooldown is lifted. With an invalid id none is, but the
      // waiting keys are still collected.
      group_sender_key_available: ({ dialogId }) => {
        const userId = currentUserId();
        if (userId !== null && isPositiveId(dialogId)) {
          clearSenderKeyFetchCooldowns(userId, dialogId);
        }
        void refreshKeys();
      },
    },
  };
}
