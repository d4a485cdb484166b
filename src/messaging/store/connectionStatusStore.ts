import { create } from 'zustand';

export type ConnectionStatus = 'connecting' | 'connected' | 'reconnecting' | 'offline';

interface ConnectionStatusState {
  /** `connecting` until the page has been connected for the first time. */
  status: ConnectionStatus;
  everConnected: boolean;
  setStatus: (status: ConnectionStatus) => void;
}

export const useConnectionStatusStore = create<ConnectionStatusState>()((set) => ({
  status: 'connecting',
  everConnected: false,
  setStatus: (status) =>
    set(({ everConnected }) => ({
      status,
      everConnected: everConnected || status === 'connected',
    })),
}));

/** Also while a page that has just begun finds no connection. */
export function isAway(): boolean {
  return !navigator.onLine || useConnectionStatusStore.getState().status !== 'connected';
}

/** Settles with the next connection, or with the signal. */
export function whenConnected(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const settle = () => {
      stop();
      signal.removeEventListener('abort', settle);
      resolve();
    };
    const stop = useConnectionStatusStore.subscribe(({ status }) => {
      if (status === 'connected') settle();
    });
    signal.addEventListener('abort', settle);
    if (signal.aborted) settle();
  });
}
