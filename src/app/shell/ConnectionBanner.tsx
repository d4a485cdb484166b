import { type ReactNode, useEffect } from 'react';
import { useLocation } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import {
  type ConnectionStatus,
  useConnectionStatusStore,
} from '@/messaging/store/connectionStatusStore';
import {
  type ConnectionNotice,
  connectionNoticeTexts,
  useConnectionNotice,
} from '@/messaging/sync/connectionNotice';
import { findFailover } from '@/messaging/sync/failoverProbe';
import { Spinner } from '@/ui/controls/Spinner';
import { WifiIcon, WifiOffIcon } from '@/ui/icons';

const PATIENCE_BEFORE_PROBE = 8000;

/** Moves the page to the other server when this one stays down. */
function useFailover(status: ConnectionStatus): void {
  useEffect(() => {
    if (status === 'connected') return;
    const waiting = new AbortController();
    // Again and again: a server may first lose its sockets, and the rest an hour later.
    const timer = setInterval(async () => {
      const address = await findFailover(waiting.signal);
      if (address !== null) location.replace(address);
    }, PATIENCE_BEFORE_PROBE);
    return () => {
      clearInterval(timer);
      waiting.abort();
    };
  }, [status]);
}

const signs: Record<ConnectionNotice, () => ReactNode> = {
  offline: () => <WifiOffIcon size={16} className="text-danger" />,
  reconnecting: () => <Spinner size={14} className="text-warning" />,
  back: () => <WifiIcon size={16} className="text-success" />,
};

/** The list and the conversations say it under their names, which the pill would cover. */
const namesThatTell = /^\/chat(?:\/\d+)?\/?$/;

/** Tells when the connection is gone, and when it is back. */
export function ConnectionBanner() {
  useLanguage();
  const status = useConnectionStatusStore((state) => state.status);
  const notice = useConnectionNotice();
  const isToldBelow = namesThatTell.test(useLocation().pathname);
  useFailover(status);
  return (
    <div role="status">
      {notice && (
        <p
          className={
            isToldBelow
              ? 'sr-only'
              : // On phones the top bears the name of the screen; what lies under it here can be scrolled.
                'toast min-h-9 gap-2 rounded-full px-4 py-1 font-medium text-sm max-lg:fixed max-lg:inset-x-4 max-lg:bottom-[calc(9rem+var(--safe-bottom))] max-lg:mx-auto max-lg:w-fit'
          }
        >
          {signs[notice]()}
          {translate(connectionNoticeTexts[notice])}
        </p>
      )}
    </div>
  );
}
