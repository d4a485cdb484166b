import type { Socket } from 'socket.io';
import type { ClientEvents, ServerEvents } from '../src/contract/events.ts';
import type { Faults } from './faults.ts';

/** The server's end of a connection. */
export type ClientSocket = Socket<ClientEvents, ServerEvents>;

type EventName = keyof ServerEvents;
type Payload<Name extends EventName> = Parameters<ServerEvents[Name]>;

/** The connected sockets of one world, by account. */
export class SocketHub {
  private readonly sockets = new Map<number, Set<ClientSocket>>();

  constructor(private readonly faults: Faults) {}

  /** True when this is the account's first open socket. */
  add(userId: number, socket: ClientSocket): boolean {
    const open = this.sockets.get(userId) ?? new Set();
    this.sockets.set(userId, open.add(socket));
    return open.size === 1;
  }

  /** True when the account has no open socket any more. */
  remove(userId: number, socket: ClientSocket): boolean {
    const open = this.sockets.get(userId);
    if (open === undefined || !open.delete(socket)) return false;
    if (open.size > 0) return false;
    this.sockets.delete(userId);
    return true;
  }

  isOnline(userId: number): boolean {
    return this.sockets.has(userId);
  }

  send<Name extends EventName>(socket: ClientSocket, event: Name, ...payload: Payload<Name>): void {
    const fault = this.faults.take(`socket:${event}`);
    if (fault !== undefined && fault.kind !== 'delay') return;
    const emit = () => socket.emit(event, ...this.faults.withoutStripped(payload));
    if (fault === undefined) emit();
    else setTimeout(emit, fault.ms ?? 0);
  }

  toUser<Name extends EventName>(userId: number, event: Name, ...payload: Payload<Name>): void {
    for (const socket of this.sockets.get(userId) ?? []) this.send(socket, event, ...payload);
  }

  /** To the other devices and tabs of the account behind this socket. */
  toOthersOf<Name extends EventName>(socket: ClientSocket, event: Name, ...payload: Payload<Name>) {
    for (const other of this.sockets.get(socket.data.userId) ?? []) {
      if (other !== socket) this.send(other, event, ...payload);
    }
  }

  toUsers<Name extends EventName>(
    userIds: Iterable<number>,
    event: Name,
    ...payload: Payload<Name>
  ): void {
    for (const userId of new Set(userIds)) this.toUser(userId, event, ...payload);
  }

  /** Closes the sockets of one session, of one account, or all of them. */
  disconnect(which: { userId?: number; sessionId?: string } = {}): void {
    for (const [userId, open] of this.sockets) {
      if (which.userId !== undefined && which.userId !== userId) continue;
      for (const socket of [...open]) {
        if (which.sessionId !== undefined && socket.data.sessionId !== which.sessionId) continue;
        // Closing the transport looks like a lost network: the client comes back by itself.
        if (which.userId === undefined && which.sessionId === undefined) socket.conn.close();
        else socket.disconnect(true);
      }
    }
  }
}
