import { connectSocket, getSocket, isSocketConnected, reconnectSocket } from '@/api/socket';
import {
  type ConnectionStatus,
  useConnectionStatusStore,
} from '@/messaging/store/connectionStatusStore';
import { isSignOutPending } from '@/session/sessionExchange';
import { catchUpSync } from './catchUpSync';

const INTERVAL = 4000;

function currentStatus(): ConnectionStatus {
  if (isSocketConnected()) return 'connected';
  if (!navigator.onLine) return 'offline';
  return useConnectionStatusStore.getState().everConnected ? 'reconnecting' : 'connecting';
}

export function refreshConnectionStatus(): void {
  useConnectionStatusStore.getState().setStatus(currentStatus());
}

/** Whoever comes back to the page finds it up to date, also where the socket cannot connect. */
function tryReconnect(): void {
  // The session goes on for a moment after that.
  if (isSignOutPending()) return;
  connectSocket();
  refreshConnectionStatus();
  void catchUpSync();
}

function check(): void {
  if (isSocketConnected()) refreshConnectionStatus();
  else tryReconnect();
}

/** Connects the page, again and again if need be, until the signal. */
export function keepConnected(signal: AbortSignal): void {
  const { io: manager } = connectSocket();
  getSocket().on('disconnect', refreshConnectionStatus);
  manager.on('reconnect_attempt', refreshConnectionStatus);
  manager.on('reconnect', refreshConnectionStatus);
  const timer = setInterval(check, INTERVAL);
  signal.addEventListener('abort', () => {
    clearInterval(timer);
    getSocket().off('disconnect', refreshConnectionStatus);
    manager.off('reconnect_attempt', refreshConnectionStatus);
    manager.off('reconnect', refreshConnectionStatus);
    // The next to sign in connects for the first time: nobody is back.
    useConnectionStatusStore.setState({ status: 'connecting', everConnected: false });
  });
  const onNetwork = () => {
    if (!isSignOutPending()) reconnectSocket();
  };
  window.addEventListener('online', onNetwork, { signal });
  for (const event of ['online', 'focus', 'pageshow']) {
    window.addEventListener(event, tryReconnect, { signal });
  }
  window.addEventListener('offline', refreshConnectionStatus, { signal });
  const onReturn = () => {
    if (document.visibilityState === 'visible') tryReconnect();
  };
  document.addEventListener('visibilitychange', onReturn, { signal });
  tryReconnect();
}
