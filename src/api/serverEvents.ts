import type { SocketHandlers } from './socket';

const registered: SocketHandlers[] = [];

/**
 * Hears these events of the server as long as somebody is signed in. `connect` comes with every new connection:
 * time to read again what nobody told of in between.
 */
export function onServerEvents(handlers: SocketHandlers): void {
  registered.push(handlers);
}

export function registeredServerEvents(): readonly SocketHandlers[] {
  return registered;
}
