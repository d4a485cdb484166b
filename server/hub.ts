import type { Socket } from 'socket.io';
import type { World } from './world.ts';

/** The connected sockets of one world, by account. */
export class SocketHub {
  private readonly sockets = new Map<number, Set<Socket>>();

  constructor(private readonly world: World) {}

  /** True when this is the account's first open socket. */
  add(userId: number, socket: Socket): boolean {
    const open = this.sockets.get(userId) ?? new Set();
    this.sockets.set(userId, open.add(socket));
    return open.size === 1;
  }

  /** True when the account has no open socket any more. */
  remove(userId: number, socket: Socket): boolean {
    const open = this.sockets.get(userId);
    if (open === undefined || !open.delete(socket)) return false;
    if (open.size > 0) return false;
    this.sockets.delete(userId);
    return true;
  }

  isOnline(userId: number): boolean {
    return this.sockets.has(userId);
  }

  send(socket: Socket, event: string, payload?: unknown): void {
    const fault = this.world.faults.take(`socket:${event}`);
    if (fault !== undefined && fault.kind !== 'delay') return;
    const emit = () => socket.emit(event, this.world.faults.withoutStripped(payload));
    if (fault === undefined) emit();
    else setTimeout(emit, fault.ms ?? 0);
  }

  toUser(userId: number, event: string, payload?: unknown, except?: Socket): void {
    for (const socket of this.sockets.get(userId) ?? []) {
      if (socket !== except) this.send(socket, event, payload);
    }
  }

  toUsers(userIds: Iterable<number>, event: string, payload?: unknown): void {
    for (const userId of new Set(userIds)) this.toUser(userId, event, payload);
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
