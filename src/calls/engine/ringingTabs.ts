import { getSocket, isSocketConnected } from '@/api/socket';
import { useCallStore } from '@/calls/callStore';
import type { CallReference } from '@/contract/calls';
import { isPositiveId } from '@/lib/ids';
import { isRecord } from '@/lib/isRecord';
import { currentSession } from '@/session/session';
import { callBeingOpened } from './incomingCall';
import { callReference } from './liveCall';

interface TabNews {
  userId: number;
  /** Null asks the other tabs whether it rings there. */
  ringing: CallReference | null;
}

/** What rings in a page that is loaded anew. */
const LEFT_RINGING = 'osmire.ringing';

const isIdle = () => useCallStore.getState().status === 'idle';

function ringingCall(): CallReference | null {
  return useCallStore.getState().status === 'incoming' ? callReference() : callBeingOpened();
}

function keepRinging(): void {
  const session = currentSession();
  const ringing = ringingCall();
  if (session === null || ringing === null) return;
  const news: TabNews = { userId: session.userId, ringing };
  try {
    sessionStorage.setItem(LEFT_RINGING, JSON.stringify(news));
  } catch {
    // Where storage is blocked, it rings on the other devices.
  }
}

function takeLeftRinging(): TabNews | null {
  try {
    const left = sessionStorage.getItem(LEFT_RINGING);
    sessionStorage.removeItem(LEFT_RINGING);
    return JSON.parse(left ?? 'null');
  } catch {
    return null;
  }
}

/** Calls for which a notification rings, when somebody opens the app by itself instead. */
async function announcedCalls(): Promise<CallReference[]> {
  const registration = await navigator.serviceWorker?.getRegistration();
  const notifications = (await registration?.getNotifications()) ?? [];
  return notifications.flatMap(({ data }) => {
    if (!isRecord(data) || data.type !== 'call') return [];
    const { callId, dialogId } = data;
    return typeof callId === 'string' && isPositiveId(dialogId) ? [{ callId, dialogId }] : [];
  });
}

/**
 * A server may ring only at pages that are connected at that moment, and this one may not listen yet. A tab that comes
 * later hears of the call from those where it rings, until the signal; one that is loaded anew, from itself; the first
 * one, from a notification.
 */
export function ringWithOtherTabs(signal: AbortSignal): void {
  const tabs = new BroadcastChannel('osmire-ringing');
  const tell = (ringing: CallReference | null) => {
    const session = currentSession();
    if (session !== null) tabs.postMessage({ userId: session.userId, ringing } satisfies TabNews);
  };
  // The server knows whether it still rings. Whoever is on the phone would be busy for all tabs.
  const ringHere = (call: CallReference) => {
    if (isIdle() && isSocketConnected()) getSocket().emit('call_resume', call);
  };
  const hear = ({ userId, ringing }: TabNews) => {
    if (userId !== currentSession()?.userId) return;
    if (ringing === null) {
      const call = ringingCall();
      if (call !== null) tell(call);
    } else ringHere(ringing);
  };
  tabs.onmessage = ({ data }: MessageEvent<TabNews>) => hear(data);
  const ask = () => {
    if (!isIdle()) return;
    tell(null);
    const left = takeLeftRinging();
    if (left !== null) hear(left);
    announcedCalls().then(
      (calls) => {
        if (!signal.aborted) calls.forEach(ringHere);
      },
      () => undefined,
    );
  };
  window.addEventListener('pagehide', keepRinging, { signal });
  const socket = getSocket();
  socket.on('connect', ask);
  if (isSocketConnected()) ask();
  signal.addEventListener('abort', () => {
    socket.off('connect', ask);
    tabs.close();
  });
}
