/*
 * Draws one button from three values of the store: the peer's label, or a general title when that
 * is empty, and a line on how the link stands. What a click opens is left to the parent.
 */
import './directConnectBanner.css';
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { translate, useLanguage } from '@/i18n/translate';
import { SignalIcon } from '@/ui/icons';
import { savedMessagesText } from './savedMessagesText';

/** Leads back to the chat with devices nearby, above the conversations. */
export function DirectConnectBanner({ onOpen }: { onOpen: () => void }) {
  useLanguage();
  const status = useDirectConnectStore((state) => state.status);
  const peerLabel = useDirectConnectStore((state) => state.peerLabel);
  // Selects the number, not the list, so a change that leaves the count alone doesn't redraw the
  // banner.
  const count = useDirectConnectStore((state) => state.messages.length);
  // Any status besides these two falls through to the count of saved messages.
  const standing = () => {
    if (status === 'connected') return translate('Peer link active');
    if (status === 'degraded') return translate('Link unstable · retrying');
    return savedMessagesText(count);
  };
  return (
    <button type="button" className="direct-banner" onClick={onOpen}>
      <span className="direct-banner-icon" data-status={status}>
        <SignalIcon size={20} />
      </span>
      <span>
        <b>{peerLabel || translate('Direct Connect')}</b>
        <small>{standing()}</small>
      </span>
    </button>
  );
}
