import { useEffect, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import {
  type ConnectionStatus,
  useConnectionStatusStore,
} from '@/messaging/sync/connectionStatusStore';
import { findFailover } from '@/messaging/sync/failoverProbe';
import { Spinner } from '@/ui/controls/Spinner';
import { WifiIcon, WifiOffIcon } from '@/ui/icons';

const PATIENCE_BEFORE_NOTICE = 1500;
const PATIENCE_BEFORE_PROBE = 8000;
const BACK_ONLINE_FOR = 2200;

type Notice = 'offline' | 'reconnecting' | 'back';

/** What the pill says; short interruptions pass in silence. */
function useConnectionNotice(status: ConnectionStatus): Notice | null {
  const [previous, setPrevious] = useState(status);
  const [notice, setNotice] = useState<Notice | null>(null);
  if (previous !== status) {
    const isBack = status === 'connected' && previous !== 'connecting';
    setPrevious(status);
    setNotice(isBack ? 'back' : null);
  }
  useEffect(() => {
    const isAway = status === 'reconnecting';
    const timer = setTimeout(
      () => setNotice(isAway ? 'reconnecting' : null),
      isAway ? PATIENCE_BEFORE_NOTICE : BACK_ONLINE_FOR,
    );
    return () => clearTimeout(timer);
  }, [status]);
  return status === 'offline' ? 'offline' : notice;
}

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

function NoticeText({ notice }: { notice: Notice }) {
  if (notice === 'offline') {
    return (
      <>
        <WifiOffIcon size={16} className="text-danger" />
        {translate('No internet connection')}
      </>
    );
  }
  if (notice === 'reconnecting') {
    return (
      <>
        <Spinner size={14} className="text-warning" label={translate('Reconnecting')} />
        {translate('Reconnecting…')}
      </>
    );
  }
  return (
    <>
      <WifiIcon size={16} className="text-success" />
      {translate('Back online')}
    </>
  );
}

/** Tells when the connection is gone, and when it is back. */
export function ConnectionBanner() {
  useLanguage();
  const status = useConnectionStatusStore((state) => state.status);
  const notice = useConnectionNotice(status);
  useFailover(status);
  return (
    <div role="status">
      {notice && (
        <p className="toast min-h-9 gap-2 rounded-full px-4 py-1 font-medium text-sm">
          <NoticeText notice={notice} />
        </p>
      )}
    </div>
  );
}
