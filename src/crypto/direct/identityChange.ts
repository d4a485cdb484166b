import { askAgain } from '@/api/askAgain';
import { isApiError } from '@/api/errors';
import { markMemberUndelivered } from '@/crypto/group/groupStateStore';
import { processAllSenderKeyDistributions } from '@/crypto/group/senderKeyReceipt';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { acceptedIdentities, pendingIdentityChanges } from '@/crypto/identity/identityChangeStore';
import { IdentityChangedError } from '@/crypto/protocol/direct/errors';
import type { OwnIdentity } from '@/crypto/protocol/direct/handshake';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { sendPageEvent } from '@/lib/pageEvents';
import { toast } from '@/ui/overlays/toast';
import { getPeerIdentityPin, hasIdentityChanged, type ObservedIdentity } from './peerPins';
import { resetPeerSession } from './sessions';

interface HealOptions {
  announce?: boolean;
  approval?: 'automatic' | 'user-confirmed';
  /** The keys whose code the two people have just compared: no others are accepted. */
  compared?: PublicIdentity;
}

/** `changed`: the server now gives other keys than the compared ones, and nothing was accepted. */
type HealOutcome = 'blocked' | 'unavailable' | 'changed' | 'healed';

/** Accepts a peer's new identity when the user has confirmed it; otherwise notes that it waits for that. */
export async function healPeerIdentityChange(
  keys: OwnIdentity,
  userId: number,
  peerUserId: number,
  peerName?: string | null,
  { announce = true, approval = 'automatic', compared }: HealOptions = {},
): Promise<HealOutcome> {
  if (approval !== 'user-confirmed') {
    pendingIdentityChanges.record(peerUserId);
    await markMemberUndelivered(userId, peerUserId).catch(() => undefined);
    return 'blocked';
  }
  try {
    await askAgain(() => resetPeerSession(keys, userId, peerUserId, compared));
  } catch (error) {
    // A server in trouble says nothing of the peer, who would be asked in vain to open the app.
    if (isApiError(error) && error.isRetryable) throw error;
    // The peer may still be setting up the new device.
    return compared && error instanceof IdentityChangedError ? 'changed' : 'unavailable';
  }
  pendingIdentityChanges.clear(peerUserId);
  acceptedIdentities.postMessage(peerUserId);
  // Every group hands the account's key to the new identity with its next message.
  await markMemberUndelivered(userId, peerUserId).catch(() => undefined);
  await processAllSenderKeyDistributions(keys, userId).catch(() => undefined);
  sendPageEvent('osmire:e2ee-epoch-changed');
  sendPageEvent('osmire:group-sender-keys-changed');
  if (announce) {
    toast.warning(
      peerName ? translate('Reconnected to {0}', [peerName]) : translate('Reconnected'),
      text(
        'Their security code is new and shows as unverified — compare it from the header to confirm it is really them.',
      ),
    );
  }
  return 'healed';
}

/** For keys that the server announces on its own. */
export async function recordPeerIdentityChange(
  userId: number,
  peerUserId: number,
  observed: ObservedIdentity,
  peerName?: string | null,
): Promise<HealOutcome | 'ignored'> {
  const pin = await getPeerIdentityPin(userId, peerUserId).catch(() => undefined);
  if (!hasIdentityChanged(pin, observed)) return 'ignored';
  const { privateKey, publicKeyB64 } = useE2eeStore.getState();
  if (privateKey === null || publicKeyB64 === null) {
    pendingIdentityChanges.record(peerUserId);
    return 'unavailable';
  }
  const keys = { privateKey, publicKeyB64 };
  return healPeerIdentityChange(keys, userId, peerUserId, peerName, { announce: false });
}
