import { isSocketConnected, type SocketHandlers } from '@/api/socket';
import type { SenderKeyRequest } from '@/contract/encryption';
import type { OwnIdentity } from '@/crypto/direct/handshake';
import {
  clearSenderKeyFetchCooldowns,
  processAllSenderKeyDistributions,
} from '@/crypto/group/senderKeyReceipt';
import { resendSenderKeyToMember } from '@/crypto/group/senderKeyRequests';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { getSenderKeyRequests } from '@/crypto/keyServer';
import { isPositiveId } from '@/lib/ids';
import { repeatable } from '@/lib/repeatable';
import { currentUserId } from '@/session/authStore';

const INTERVAL = 30_000;

/** The signed-in account with its keys, once they are in use. */
function ownKeys(): { userId: number; keys: OwnIdentity } | null {
  const userId = currentUserId();
  const { privateKey, publicKeyB64 } = useE2eeStore.getState();
  if (userId === null || privateKey === null || publicKeyB64 === null) return null;
  return { userId, keys: { privateKey, publicKeyB64 } };
}

async function answerSenderKeyRequest(request: SenderKeyRequest): Promise<void> {
  const own = ownKeys();
  // The request stays on the server until it is answered.
  if (own) await resendSenderKeyToMember(own.keys, own.userId, request).catch(() => undefined);
}

async function importSenderKeys(): Promise<void> {
  const own = ownKeys();
  if (own === null) return;
  const imported = await processAllSenderKeyDistributions(own.keys, own.userId);
  if (imported === 0) return;
  clearSenderKeyFetchCooldowns(own.userId);
  window.dispatchEvent(new Event('osmire:group-sender-keys-changed'));
}

export interface SenderKeyUpkeep {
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
  const unsubscribe = useE2eeStore.subscribe((now, before) => {
    if (now.privateKey !== before.privateKey) run();
  });
  signal.addEventListener('abort', () => {
    clearInterval(timer);
    unsubscribe();
  });
  window.addEventListener('osmire:e2ee-epoch-changed', run, { signal });
  run();
  return {
    run,
    events: {
      group_sender_key_requested: answerSenderKeyRequest,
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
