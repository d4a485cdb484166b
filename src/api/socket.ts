import { io, type Socket } from 'socket.io-client';

let socket: Socket | null = null;
let token: string | null = null;

/** The one connection of this page, made on first use and not yet connected. */
export function getSocket(): Socket {
  socket ??= io({
    path: '/socket.io',
    transports: ['websocket', 'polling'],
    rememberUpgrade: true,
    upgrade: true,
    withCredentials: true,
    autoConnect: false,
    reconnection: true,
    reconnectionAttempts: Number.POSITIVE_INFINITY,
    reconnectionDelay: 200,
    reconnectionDelayMax: 3000,
    randomizationFactor: 0.5,
    timeout: 20_000,
    // A function, so that every attempt presents the token of that moment.
    auth: (present) => present(token === null ? {} : { token }),
  });
  return socket;
}

export function connectSocket(): Socket {
  const shared = getSocket();
  if (!shared.connected) shared.connect();
  return shared;
}

/** Removes the listeners of everybody, too: whoever connects again binds anew. */
export function disconnectSocket(): void {
  if (socket === null) return;
  socket.removeAllListeners();
  socket.disconnect();
}

export function setSocketToken(next: string | null): void {
  token = next;
}

export function isSocketConnected(): boolean {
  return socket?.connected === true;
}
