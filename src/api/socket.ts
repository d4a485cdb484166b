import { io, type Socket } from 'socket.io-client';
import type { ServerEvents } from '@/contract/events';
import { type AppSocket, getSocketToken, isSocketConnected, sharedSocket } from './sharedSocket';

export { disconnectSocket, isSocketConnected, setSocketToken } from './sharedSocket';

/**
 * The library leaves an attempt that it gives up connecting, and a browser connects only one WebSocket at a time to an
 * address: all later ones would wait for it.
 */
function endAttempt({ io: { engine } }: AppSocket): void {
  engine?.transport.close();
}

function makeSocket(): AppSocket {
  const socket: AppSocket = io({
    path: '/socket.io',
    transports: ['websocket', 'polling'],
    rememberUpgrade: true,
    upgrade: true,
    // Where a network refuses WebSockets, polling serves.
    tryAllTransports: true,
    withCredentials: true,
    autoConnect: false,
    reconnection: true,
    reconnectionAttempts: Number.POSITIVE_INFINITY,
    reconnectionDelay: 200,
    reconnectionDelayMax: 3000,
    randomizationFactor: 0.5,
    timeout: 20_000,
    // A function, so that every attempt presents the token of that moment.
    auth: (present) => {
      const token = getSocketToken();
      present(token === null ? {} : { token });
    },
  });
  const { io: manager } = socket;
  manager.on('error', ({ message }) => {
    if (message !== 'timeout') return;
    endAttempt(socket);
    // Some networks never answer a WebSocket. Where one is answered again, polling gives way to it.
    manager.opts.transports = ['polling', 'websocket'];
    manager.opts.rememberUpgrade = false;
  });
  return socket;
}

/** Not yet connected when it is new. */
export function getSocket(): AppSocket {
  return sharedSocket(makeSocket);
}

export function connectSocket(): AppSocket {
  const shared = getSocket();
  // The server ends a connection on which the client introduces itself a second time.
  if (!shared.active) shared.connect();
  return shared;
}

/** For a connection that may be dead: after a change of network it can take a minute until the browser notices. */
export function renewConnection(): void {
  if (isSocketConnected()) getSocket().disconnect().connect();
}

/** For a page that has a network again: the next attempt may be seconds away, or one that began without it may hang. */
export function reconnectSocket(): void {
  if (isSocketConnected()) return;
  const shared = getSocket().disconnect();
  endAttempt(shared);
  shared.connect();
}

/**
 * Calls back with each sign of life on a connection, until the signal. Requests that are lost in a tunnel fail long
 * before their connection does, which goes on behind it as if nothing had been.
 */
export function whenAlive(run: () => void, signal: AbortSignal): void {
  const { io: manager } = getSocket();
  manager.on('ping', run);
  signal.addEventListener('abort', () => manager.off('ping', run));
}

export interface SocketHandlers extends Partial<ServerEvents> {
  connect?: () => void;
  disconnect?: () => void;
}

/** Calls the handlers until the signal. */
export function bindServerEvents(handlers: SocketHandlers, signal: AbortSignal): void {
  // Without its events, which the parameter has checked already: no name of a loop fits all handlers.
  const socket = getSocket() as unknown as Socket;
  const listeners = Object.entries(handlers);
  for (const [event, listener] of listeners) socket.on(event, listener);
  signal.addEventListener('abort', () => {
    for (const [event, listener] of listeners) socket.off(event, listener);
  });
}
