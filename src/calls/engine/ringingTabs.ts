import { getSocket, isSocketConnected } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import type { CallReference } from '@/contract/calls';
import { currentSession } from '@/session/session';
import { callBeingOpened } from './incomingCall';
import { callReference } from './liveCall';

interface TabNews {
  userId: number;
  /** Null asks the other tabs whether it rings there. */
  ringing: CallReference | null;
}

const isIdle = () => useCallStore.getState().status === 'idle';

function ringingCall(): CallReference | null {
  return useCallStore.getState().status === 'incoming' ? callReference() : callBeingOpened();
}

/**
 * The server rings only at pages that are connected at that moment. A tab that connects later hears of the call from
 * those where it rings, until the signal.
 */
export function ringWithOtherTabs(signal: AbortSignal): void {
  const tabs = new BroadcastChannel('osmire-ringing');
  const tell = (ringing: CallReference | null) => {
    const session = currentSession();
    if (session !== null) tabs.postMessage({ userId: session.userId, ringing } satisfies TabNews);
  };
  const ask = () => {
    if (isIdle()) tell(null);
  };
  tabs.onmessage = ({ data }: MessageEvent<TabNews>) => {
    if (data.userId !== currentSession()?.userId) return;
    if (data.ringing === null) {
      const call = ringingCall();
      if (call !== null) tell(call);
    } else if (isIdle() && isSocketConnected()) {
      // The server knows whether it still rings. Whoever is on the phone would be busy for all tabs.
      getSocket().emit('call_resume', data.ringing);
    }
  };
  const socket = getSocket();
  socket.on('connect', ask);
  if (isSocketConnected()) ask();
  signal.addEventListener('abort', () => {
    socket.off('connect', ask);
    tabs.close();
  });
}
