import type { Socket } from 'socket.io-client';
import type { ClientEvents, ServerEvents } from '@/contract/events';

export type AppSocket = Socket<ServerEvents, ClientEvents>;

// What signing in and out need of the connection. The library that makes it comes with the signed-in app.

let socket: AppSocket | null = null;
let token: string | null = null;

/** The one connection of this page, made on first use. */
export function sharedSocket(make: () => AppSocket): AppSocket {
  socket ??= make();
  return socket;
}

export function isSocketConnected(): boolean {
  return socket?.connected === true;
}

/** Removes the listeners of everybody, too: whoever connects again binds anew. */
export function disconnectSocket(): void {
  if (socket === null) return;
  socket.removeAllListeners();
  socket.disconnect();
  // What was said without a connection would leave with the next one, and in the name of the next account.
  socket.sendBuffer = [];
}

export function getSocketToken(): string | null {
  return token;
}

export function setSocketToken(next: string | null): void {
  token = next;
}
