/*
 * Compares a peer's listed keys with those remembered for them, and shows a warning while a change
 * waits to be accepted. The check writes its finding to a shared store, and the banner reads its
 * visibility back from there, so a change noted elsewhere shows up too. From the notice the user
 * can compare codes, check again or reconnect at once. When an acceptance is announced, the peer's
 * keys are refreshed before the next check.
 */
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import {
  compareListedIdentity,
  hasIdentityChanged,
  observationOf,
  PeerIdentityContinuityError,
} from '@/crypto/direct/peerPins';
import { markMemberUndelivered } from '@/crypto/group/groupStateStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import {
  acceptedIdentities,
  pendingIdentityChanges,
  useIdentityChangeStore,
} from '@/crypto/identity/identityChangeStore';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { translate, useLanguage } from '@/i18n/translate';
import { refreshPeerKeys } from '@/messaging/api/dialogChanged';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { ShieldAlertIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';

const VerifyEncryptionModal = lazyPart(async () => ({
  default: (await import('./VerifyEncryptionModal')).VerifyEncryptionModal,
}));

interface IdentityChangeBannerProps {
  myUserId: number | null;
  peerUserId: number | null;
  /** Null when one of the keys is not known. */
  peerIdentity: PublicIdentity | null;
  peerKeyVersion: number | null;
  peerIdentityReady: boolean;
  peerName: string;
}

/** Stands above the messages while the new keys of somebody wait to be accepted. */
export function IdentityChangeBanner({
  myUserId,
  peerUserId,
  peerIdentity,
  peerKeyVersion,
  peerIdentityReady,
  peerName,
}: IdentityChangeBannerProps) {
  useLanguage();
  const privateKey = useE2eeStore((state) => state.privateKey);
  const publicKeyB64 = useE2eeStore((state) => state.publicKeyB64);
  // An unknown peer is looked up as 0, and isKnown below keeps the notice hidden in that case.
  const isPending = useIdentityChangeStore(({ peers }) => peers.has(peerUserId ?? 0));
  const [unavailable, setUnavailable] = useState(false);
  const [reconnecting, setReconnecting] = useState(false);
  const [comparing, setComparing] = useState(false);
  // Number of the newest check. An answer is used only if its own number is still the newest when
  // it arrives.
  const latestCheck = useRef(0);
  // A new object with every render, but the same keys.
  const identityText = JSON.stringify(peerIdentity);

  // Depends on the text of the identity and parses it back, so an equal object from a new render
  // does not start another check. A null identity becomes the text 'null' and is null again after
  // parsing.
  const check = useCallback(async () => {
    latestCheck.current += 1;
    const thisCheck = latestCheck.current;
    const identity: PublicIdentity | null = JSON.parse(identityText);
    if (!myUserId || !peerUserId || !peerIdentityReady || identity === null) return;
    // Of its own keys the account knows better than the server.
    if (peerUserId === myUserId) return;
    const listed = observationOf(identity, peerKeyVersion);
    // There are three results: false when the comparison passes, true or false from
    // hasIdentityChanged on a continuity error, and null when it failed for another reason. Null
    // proves nothing either way, so the store then keeps what it has.
    const hasChanged = await compareListedIdentity(myUserId, peerUserId, listed).then(
      () => false,
      (error: unknown) =>
        error instanceof PeerIdentityContinuityError
          ? hasIdentityChanged(error.previous, error.observed)
          : null,
    );
    if (hasChanged === null || thisCheck !== latestCheck.current) return;
    if (hasChanged) {
      pendingIdentityChanges.record(peerUserId);
      // Their groups hand them this account's keys again once the new identity is accepted.
      markMemberUndelivered(myUserId, peerUserId).catch(() => undefined);
    } else {
      pendingIdentityChanges.clear(peerUserId);
    }
    // A conclusive check also takes back the message that the new code could not be fetched.
    setUnavailable(false);
  }, [myUserId, peerUserId, identityText, peerKeyVersion, peerIdentityReady]);

  useEffect(() => {
    void check();
    return () => {
      // Outdates a check that is still running. If check 1 is under way, the cleanup raises the
      // number to 2 and the next check takes 3, so the late answer to 1 is ignored.
      latestCheck.current += 1;
    };
  }, [check]);

  // An effect event sees the check of the latest render, so the listener below uses current keys
  // without being registered again whenever they change.
  const checkAgain = useEffectEvent(check);
  useEffect(() => {
    const watching = new AbortController();
    const { signal } = watching;
    const onAccepted = async ({ data }: MessageEvent<number>) => {
      if (data !== peerUserId) return;
      // Without its note, the conversation would be written to with the keys that it still gives.
      await refreshPeerKeys();
      // The peer may have changed, or the banner may be gone, during the refresh; the aborted
      // signal then stops the check.
      if (!signal.aborted) await checkAgain();
    };
    acceptedIdentities.addEventListener('message', onAccepted, { signal });
    return () => watching.abort();
  }, [peerUserId]);

  // Accepts the new keys on the user's word alone, with no code compared. It does not clear the
  // pending mark itself: the notice goes when the store no longer holds the peer.
  async function reconnect() {
    if (!myUserId || !peerUserId || !privateKey || !publicKeyB64 || reconnecting) return;
    setReconnecting(true);
    try {
      const outcome = await healPeerIdentityChange(
        { privateKey, publicKeyB64 },
        myUserId,
        peerUserId,
        peerName,
        { approval: 'user-confirmed' },
      );
      // An outcome other than 'healed' and a thrown error lead to the same message, and the
      // buttons stay for another try.
      setUnavailable(outcome !== 'healed');
      if (outcome === 'healed') await refreshPeerKeys();
    } catch {
      setUnavailable(true);
    } finally {
      setReconnecting(false);
    }
  }

  // These conditions govern the notice alone. The comparison dialog depends on its own flag, so it
  // stays open if the pending mark is cleared while the user is still comparing.
  const isKnown = Boolean(myUserId && peerUserId && peerIdentity);
  const isShown = isPending && isKnown && peerIdentityReady;
  return (
    <>
      {isShown && (
        <Notice
          tone="warning"
          icon={<ShieldAlertIcon />}
          title={translate('{0}’s security code changed', [peerName])}
          actions={
            <>
              <Button size="sm" onClick={() => setComparing(true)}>
                {translate('Compare new code')}
              </Button>
              <Button size="sm" variant="ghost" onClick={check}>
                {translate('Check again')}
              </Button>
              <Button
                size="sm"
                variant="ghost"
                disabled={reconnecting || !privateKey || !publicKeyB64}
                onClick={reconnect}
              >
                {reconnecting
                  ? translate('Reconnecting…')
                  : translate('Reconnect without comparing')}
              </Button>
            </>
          }
        >
          {unavailable
            ? translate(
                'Osmire could not fetch their new code yet — their new device may still be setting up. They will miss new messages until it can.',
              )
            : translate(
                'This usually means they reinstalled Osmire. It can also mean someone is intercepting this chat. Compare the new code with them before reconnecting.',
              )}
        </Notice>
      )}
      {comparing && (
        <VerifyEncryptionModal
          open
          onClose={() => setComparing(false)}
          onReconnected={() => {
            setUnavailable(false);
            setComparing(false);
          }}
          peerUserId={peerUserId ?? 0}
          peerName={peerName}
          peerIdentity={peerIdentity}
        />
      )}
    </>
  );
}
