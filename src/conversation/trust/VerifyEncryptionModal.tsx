/*
 * Shows the security code shared with a peer and records that the user has compared it. The inner
 * component takes the peer's keys once, computes the code from both identities and reads what is
 * already known of them. That standing decides whether the user may confirm, is already verified,
 * or must reconnect because the keys have changed. Confirming and reconnecting run through one
 * wrapper that handles the busy flag and errors. Reconnecting has to accept the new keys before it
 * can store them as compared.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { describeError, isApiError } from '@/api/errors';
import { healPeerIdentityChange } from '@/crypto/direct/identityChange';
import { PeerIdentityContinuityError } from '@/crypto/direct/peerPins';
import { publicIdentityOf, useE2eeStore } from '@/crypto/identity/e2eeStore';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import type { SafetyNumber } from '@/crypto/protocol/safetyNumber';
import {
  confirmComparedKeys,
  type PeerVerification,
  readPeerVerification,
} from '@/crypto/verification/peerVerification';
import { translate, useLanguage } from '@/i18n/translate';
import { refreshPeerKeys } from '@/messaging/api/dialogChanged';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Notice } from '@/ui/controls/Notice';
import { QrCode } from '@/ui/controls/QrCode';
import { Spinner } from '@/ui/controls/Spinner';
import { AlertIcon, SecurityIcon, ShieldQuestionIcon, VerifiedIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { useSafetyNumber } from './useSafetyNumber';

interface VerifyEncryptionModalProps {
  open: boolean;
  onClose: () => void;
  /** Null when one of the keys is not known. */
  peerIdentity: PublicIdentity | null;
  /** 0 when unknown. */
  peerUserId: number;
  peerName: string;
  /**
   * Called once the new keys are accepted, before the comparison is stored.
   */
  onReconnected?: () => void;
}

export function VerifyEncryptionModal(props: VerifyEncryptionModalProps) {
  useLanguage();
  // Both values go into the key of the inner component as text, so a new object with the same keys
  // keeps its state, while different keys start it afresh.
  const { peerUserId, peerIdentity } = props;
  return (
    <Modal
      open={props.open}
      onClose={props.onClose}
      size="sm"
      title={translate('Verify encryption')}
      description={translate('Confirm your conversation with {0} is private.', [props.peerName])}
    >
      {/* What was confirmed for one code must not show beside another. */}
      <Verification key={JSON.stringify([peerUserId, peerIdentity])} {...props} />
    </Modal>
  );
}

/**
 * These two server codes mean that the peer has not published enough keys, which the peer alone
 * can cure. Other errors are described in the general way.
 */
function isPeerNotReady(error: unknown): boolean {
  return (
    isApiError(error) &&
    (error.serverCode === 'PREKEY_IDENTITY_INCOMPLETE' ||
      error.serverCode === 'PREKEY_NONE_PUBLISHED')
  );
}

function Verification({
  open,
  peerIdentity,
  peerUserId,
  peerName,
  onReconnected,
}: VerifyEncryptionModalProps) {
  const myUserId = useAuthStore((state) => state.user?.id);
  const own = publicIdentityOf(useE2eeStore());
  // Other keys are another component: see its `key`.
  const [identity] = useState(peerIdentity);
  // Uses the identity held in state, whose reference stays the same across renders; the effect
  // below also depends on it and would otherwise run again for each new but equal object.
  const { code, computing } = useSafetyNumber(myUserId, own, peerUserId, identity);
  // Starts at 'none', which claims nothing about the keys, and keeps that value until the stored
  // verification has been read.
  const [standing, setStanding] = useState<PeerVerification | 'changed'>('none');
  const [busy, setBusy] = useState(false);

  useEffect(() => {
    if (!open || !myUserId || identity === null) return;
    let isCurrent = true;
    // The catch stands before the then, so a failure becomes a standing as well: 'changed' when
    // the keys break with the remembered ones, 'none' otherwise. A failed read thus never shows as
    // verified.
    readPeerVerification(myUserId, peerUserId, identity)
      .catch((error: unknown) =>
        error instanceof PeerIdentityContinuityError ? ('changed' as const) : ('none' as const),
      )
      .then((found) => {
        if (isCurrent) setStanding(found);
      });
    return () => {
      isCurrent = false;
    };
  }, [open, myUserId, peerUserId, identity]);

  const peerNotReady = () =>
    translate(
      '{0} has not finished setting up Osmire on their new device. Ask them to open the app once, then try again.',
      [peerName],
    );

  // Runs a button's action with the busy flag raised, and lowers it whether the action succeeds,
  // returns early or throws. A continuity error is not reported as a failure: it switches the view
  // to 'changed', where reconnecting is offered.
  async function act(action: () => Promise<void>) {
    setBusy(true);
    try {
      await action();
    } catch (error) {
      if (error instanceof PeerIdentityContinuityError) setStanding('changed');
      else {
        toast.error(
          'Could not accept the new keys yet',
          isPeerNotReady(error) ? peerNotReady() : describeError(error),
        );
      }
    } finally {
      setBusy(false);
    }
  }

  const confirm = () =>
    act(async () => {
      if (!myUserId || identity === null) return;
      await confirmComparedKeys(myUserId, peerUserId, identity);
      // Reached only when the confirmation was stored; if that throws, the standing is left to the
      // error handling in act.
      setStanding('manual');
    });

  // Accepts the peer's new keys and, if a code was on the screen, records them as compared by
  // hand.
  const reconnect = () =>
    act(async () => {
      if (!myUserId || identity === null) return;
      // Reads the keys at the moment of the click, since they may have been locked or unlocked
      // since the last render.
      const { privateKey, publicKeyB64 } = useE2eeStore.getState();
      if (privateKey === null || publicKeyB64 === null) {
        toast.error('Encryption locked', 'Unlock your keys in Settings → Security first.');
        return;
      }
      const outcome = await healPeerIdentityChange(
        { privateKey, publicKeyB64 },
        myUserId,
        peerUserId,
        peerName,
        // The general notice calls the new code unverified, which it is not when it was just compared.
        { approval: 'user-confirmed', compared: identity, announce: code === null },
      );
      // 'unavailable' means that the peer's setup is not finished, so the user is told to ask
      // them. Other outcomes ask for a new confirmation. In both cases nothing is recorded as
      // verified.
      if (outcome !== 'healed') {
        toast.error(
          'Could not accept the new keys yet',
          outcome === 'unavailable'
            ? peerNotReady()
            : translate('Confirm the new code first, then reconnect.'),
        );
        // The keys have changed once more: the code on the screen follows them.
        if (outcome === 'changed') await refreshPeerKeys();
        return;
      }
      // The parent may close this dialog here, as IdentityChangeBanner does. The steps below still
      // run to their end after that, and the toast reports the result.
      onReconnected?.();
      // Without a code on the screen nobody has compared anything.
      if (code === null) {
        setStanding('none');
        return;
      }
      // Must follow the accepted reconnect: the comparison is stored for the identity that was on
      // the screen, the same one that was passed as compared.
      await confirmComparedKeys(myUserId, peerUserId, identity);
      setStanding('manual');
      toast.success(translate('Reconnected to {0}', [peerName]), 'Verified on this device');
    });

  // Tested before the missing code, or the 'Can’t show the code yet' screen would appear while the
  // code is still being worked out.
  if (computing) {
    return (
      <div className="flex justify-center py-12">
        <Spinner size={28} />
      </div>
    );
  }
  // A missing own identity is named first, because the user can unlock it here and now; otherwise
  // the peer's incomplete keys are given as the reason. Reconnecting is offered only for
  // 'changed', and without a code it ends at 'none', not at 'manual'.
  if (code === null) {
    return (
      <EmptyState
        icon={<ShieldQuestionIcon />}
        title={translate('Can’t show the code yet')}
        description={
          own
            ? translate('{0} hasn’t published a complete ML-KEM-768 + P-256 identity yet.', [
                peerName,
              ])
            : translate('Unlock your hybrid encryption identity first.')
        }
        action={
          standing === 'changed' && (
            <Button variant="secondary" loading={busy} onClick={reconnect}>
              {translate('Reconnect without a code')}
            </Button>
          )
        }
      />
    );
  }
  return (
    <div className="space-y-4">
      <p>
        {translate(
          'Call {0} or meet them, and open this screen on both devices. The numbers must be the same.',
          [peerName],
        )}
      </p>
      <SecurityCode code={code} />
      <Outcome
        standing={standing}
        peerName={peerName}
        busy={busy}
        onConfirm={confirm}
        onReconnect={reconnect}
      />
      <p className="text-faint text-xs">
        {translate(
          'This v3 code covers P-256 agreement, ECDSA prekey signing, and ML-KEM-768 identities. Compare it with {0} in person or over a separately trusted channel.',
          [peerName],
        )}
      </p>
    </div>
  );
}

/**
 * Offers the same safety number in two forms, one to scan and one to read aloud.
 */
function SecurityCode({ code }: { code: SafetyNumber }) {
  return (
    <div className="flex flex-col items-center gap-4 rounded-lg bg-surface-inset p-4">
      <QrCode value={code.qrPayload} size={172} level="M" className="rounded-sm" />
      {/* Four groups a line, in the same order and digits for every language. */}
      <p
        dir="ltr"
        className="w-[23ch] max-w-full select-all text-center font-mono text-lg tabular-nums"
      >
        {code.display}
      </p>
    </div>
  );
}

interface OutcomeProps {
  standing: PeerVerification | 'changed';
  peerName: string;
  busy: boolean;
  onConfirm: () => void;
  onReconnect: () => void;
}

/**
 * Turns the standing into the next step. For 'changed' the button leads to reconnect, which
 * accepts the keys and then stores the comparison, so no separate confirmation is needed.
 */
function Outcome({ standing, peerName, busy, onConfirm, onReconnect }: OutcomeProps): ReactNode {
  switch (standing) {
    case 'changed':
      return (
        <div className="space-y-3">
          <Notice tone="warning" icon={<AlertIcon />}>
            {translate(
              '{0} is using a new security code — almost always a reinstall or a new device. Compare these numbers with them first. Reconnect only if they match.',
              [peerName],
            )}
          </Notice>
          <Button fullWidth loading={busy} onClick={onReconnect}>
            {translate('Codes match — reconnect')}
          </Button>
        </div>
      );
    // An automatic match does not replace a comparison in person, so the confirm button stays and
    // can still raise the standing to 'manual'.
    case 'directory':
      return (
        <div className="space-y-3">
          <Notice
            tone="success"
            icon={<SecurityIcon />}
            title={translate('Verified automatically')}
          >
            {translate(
              'Osmire checked these keys against the public key transparency log and they match. Comparing the code above with {0} in person is still the strongest check.',
              [peerName],
            )}
          </Notice>
          <Button variant="ghost" fullWidth loading={busy} onClick={onConfirm}>
            {translate('I compared the codes in person too')}
          </Button>
        </div>
      );
    // Nothing is left to do, so there is no button.
    case 'manual':
      return (
        <Notice
          tone="success"
          icon={<VerifiedIcon />}
          title={translate('Verified on this device')}
        />
      );
    // Covers 'none', both before the stored verification is read and after a read that failed for
    // a reason other than changed keys.
    default:
      return (
        <Button fullWidth loading={busy} onClick={onConfirm}>
          {translate('I compared the codes — they match')}
        </Button>
      );
  }
}
