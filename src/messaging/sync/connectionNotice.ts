/*
 * Turns the stored connection status into a notice, or null when there is nothing to say.
 * 'offline' is returned straight from the status, while the other notices sit in local state: a
 * status change resets it during render, and one timer per status sets or clears it later.
 */
import { useEffect, useState } from 'react';
import { text } from '@/i18n/text';
import {
  type ConnectionStatus,
  useConnectionStatusStore,
} from '@/messaging/store/connectionStatusStore';

const PATIENCE_BEFORE_NOTICE = 1500;
const BACK_ONLINE_FOR = 2200;

export type ConnectionNotice = 'offline' | 'reconnecting' | 'back';

export const connectionNoticeTexts: Record<ConnectionNotice, string> = {
  offline: text('No internet connection'),
  reconnecting: text('Reconnecting…'),
  back: text('Back online'),
};

/** What people are told of the connection; short interruptions pass in silence. */
export function useConnectionNotice(): ConnectionNotice | null {
  const status = useConnectionStatusStore((state) => state.status);
  const [previous, setPrevious] = useState<ConnectionStatus>(status);
  const [notice, setNotice] = useState<ConnectionNotice | null>(null);
  // Comparing while rendering, not in the effect, makes React render again before a notice of the
  // old status reaches the screen.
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
