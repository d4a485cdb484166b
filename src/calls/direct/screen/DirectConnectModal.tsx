/*
 * Shows one dialog with two faces: the exchange of codes, and the chat once a link is up. The
 * state of the pairing is held here, above both faces, so it outlasts the change between them and
 * the footer can share it with the form. The change follows the connection state in the store, so
 * no press is needed when a link opens.
 */
import './directConnect.css';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { ForwardArrowIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { DirectConnectChat } from './DirectConnectChat';
import { PairingForm } from './PairingForm';
import { type Pairing, usePairing } from './usePairing';

/**
 * A failure goes before the notice, because a notice such as "Reply ready" is still in the form
 * when the connection times out.
 */
function standingOf({ hasFailed, notice }: Pairing): string {
  if (hasFailed) {
    return translate(
      'Connection timed out. Your codes are still here. Create a fresh invite to retry.',
    );
  }
  return notice
    ? translate(notice)
    : translate('Only one device needs to create an invite. Both devices stay on this screen.');
}

/**
 * An error takes the place of the standing. As an alert it is read out at once, while a status
 * waits for its turn.
 */
function PairingFooter({ pairing }: { pairing: Pairing }) {
  const { error, isAdding, busy, peerCode } = pairing;
  return (
    <div className="direct-foot">
      {error ? (
        <p role="alert" className="direct-note text-danger">
          {translate(error)}
        </p>
      ) : (
        <p role="status" className="direct-note">
          {standingOf(pairing)}
        </p>
      )}
      {isAdding && (
        <Button variant="secondary" size="lg" disabled={busy !== null} onClick={pairing.backToChat}>
          {translate('Back to chat')}
        </Button>
      )}
      <Button
        size="lg"
        rightIcon={<ForwardArrowIcon />}
        loading={busy === 'peer'}
        disabled={busy !== null || peerCode.trim() === ''}
        onClick={pairing.usePeerCode}
      >
        {translate('Use peer code')}
      </Button>
    </div>
  );
}

interface DirectConnectModalProps {
  open: boolean;
  onClose: () => void;
}

/** A chat with devices nearby, for which neither the server nor an account is needed. */
export function DirectConnectModal({ open, onClose }: DirectConnectModalProps) {
  useLanguage();
  const pairing = usePairing();
  // Adding a neighbor happens while the mesh is connected, so isConnected alone would keep the
  // chat in front. Connected and adding gives the form with its footer; connected and not adding
  // gives the chat without one.
  const isForm = !pairing.isConnected || pairing.isAdding;
  return (
    <Modal
      keepsWords
      open={open}
      onClose={onClose}
      title={pairing.isAdding ? translate('Add a mesh neighbor') : translate('Direct Connect')}
      size={isForm ? 'lg' : 'md'}
      initialFocus="panel"
      className="direct-dialog"
      footer={isForm && <PairingFooter pairing={pairing} />}
    >
      {isForm ? (
        <PairingForm pairing={pairing} />
      ) : (
        <DirectConnectChat onAdd={pairing.addNeighbor} onDisconnect={pairing.disconnect} />
      )}
    </Modal>
  );
}
