import { type ComponentType, useEffect, useState } from 'react';
import { bindServerEvents } from '@/api/socket';
import { useCallsHeard } from '@/calls/callsHeard';
import type { CallReference } from '@/contract/calls';

const LIST_FIRST_MS = 1000;

interface LoadedScreen {
  CallUI: ComponentType<{ missed: CallReference | null }>;
  missed: CallReference | null;
}

/** Calls ring on every screen. Their code comes when the first one is there, or at once when somebody calls. */
export function CallSlot() {
  const [loaded, setLoaded] = useState<LoadedScreen | null>(null);
  useEffect(() => {
    const waiting = new AbortController();
    let missed: CallReference | null = null;
    const load = async () => {
      const { CallUI } = await import('./CallUI');
      if (waiting.signal.aborted) return;
      waiting.abort();
      setLoaded({ CallUI, missed });
    };
    let isDue = false;
    const tryToLoad = () => {
      isDue = true;
      load().catch(() => undefined);
    };
    const isCalled = new URLSearchParams(location.search).has('incomingCall');
    const timer = setTimeout(tryToLoad, isCalled ? 0 : LIST_FIRST_MS);
    const handlers = {
      call_incoming: ({ callId, dialogId }: CallReference) => {
        missed = { callId, dialogId };
        tryToLoad();
      },
      // After a start without a network, where the first attempt has failed.
      connect: () => {
        if (isDue) tryToLoad();
      },
    };
    bindServerEvents(handlers, waiting.signal);
    const stop = useCallsHeard.subscribe(({ isWanted }) => {
      if (isWanted && !isDue) tryToLoad();
    });
    return () => {
      stop();
      clearTimeout(timer);
      waiting.abort();
    };
  }, []);
  return loaded && <loaded.CallUI missed={loaded.missed} />;
}
