import { useEffect } from 'react';
import { useCallStore } from '@/calls/callStore';
import { useRoomStore } from '@/calls/rooms/roomStore';

const RETRY_AFTER = 1000;
const roomsInProgress = new Set(['lobby', 'connecting', 'connected', 'reconnecting']);

/** Keeps the screen on until the returned function is called. */
function keepScreenOn(): () => void {
  // Missing in several browsers, whatever its type says.
  const { wakeLock }: { wakeLock?: WakeLock } = navigator;
  if (wakeLock === undefined) return () => undefined;
  let held: WakeLockSentinel | null = null;
  let isAsking = false;
  let hasStopped = false;
  let retry: ReturnType<typeof setTimeout> | undefined;

  const isWanted = () => !hasStopped && document.visibilityState === 'visible';

  /** The system takes the lock away with every hidden page. */
  function onRelease(): void {
    held = null;
    if (isWanted()) retry = setTimeout(request, RETRY_AFTER);
  }

  async function request(): Promise<void> {
    if (isAsking || held !== null || !isWanted()) return;
    isAsking = true;
    try {
      const lock = await (wakeLock as WakeLock).request('screen');
      if (isWanted()) {
        held = lock;
        lock.addEventListener('release', onRelease, { once: true });
      } else {
        await lock.release();
      }
    } catch {
      // Refused, for example on a low battery; the next look at the page asks again.
    } finally {
      isAsking = false;
    }
  }

  void request();
  document.addEventListener('visibilitychange', request);
  window.addEventListener('focus', request);
  window.addEventListener('pageshow', request);
  return () => {
    hasStopped = true;
    clearTimeout(retry);
    document.removeEventListener('visibilitychange', request);
    window.removeEventListener('focus', request);
    window.removeEventListener('pageshow', request);
    held?.removeEventListener('release', onRelease);
    held?.release().catch(() => undefined);
  };
}

/** The screen stays on during a call and in a room. */
export function useCallWakeLock(): void {
  const isInCall = useCallStore(({ status }) => status !== 'idle');
  const isInRoom = useRoomStore(({ status }) => roomsInProgress.has(status));
  const isNeeded = isInCall || isInRoom;
  useEffect(() => (isNeeded ? keepScreenOn() : undefined), [isNeeded]);
}
