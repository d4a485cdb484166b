import type { Server as HttpServer, IncomingHttpHeaders } from 'node:http';
import { Server, type Socket } from 'socket.io';
import type { ClientEvents } from '../src/contract/events.ts';
import type { ClientSocket } from './hub.ts';
import { findSession } from './sessions.ts';
import type { World } from './world.ts';

export interface SocketCall {
  world: World;
  userId: number;
  socket: ClientSocket;
}

export interface SocketArea {
  /** A client may leave out or falsify any field of what it sends. */
  events?: {
    [Name in keyof ClientEvents]?: (
      call: SocketCall,
      ...sent: Parameters<ClientEvents[Name]>
    ) => void | Promise<void>;
  };
  onConnect?: (call: SocketCall) => void;
  /** The account's first socket opened or its last one closed. */
  onPresence?: (world: World, userId: number, online: boolean) => void;
}

export function parseCookies(header: string | undefined): Map<string, string> {
  return new Map(
    (header ?? '').split(';').map((part) => {
      const [name = '', ...value] = part.trim().split('=');
      return [name, value.join('=')];
    }),
  );
}

async function handleEvent(
  call: SocketCall,
  event: string,
  handle: () => void | Promise<void>,
): Promise<void> {
  const fault = call.world.faults.take(`socket:${event}`, 'EVENT');
  if (fault?.kind === 'refuse') return;
  if (fault?.kind === 'delay') await new Promise((done) => setTimeout(done, fault.ms ?? 0));
  try {
    await handle();
  } catch (error) {
    call.world.log(`socket ${event}: ${error instanceof Error ? error.stack : error}`);
    call.world.hub.send(call.socket, 'error', { message: 'The server failed.' });
  }
  // Carried out, but the connection breaks before the client hears of it.
  if (fault?.kind === 'lose-answer') call.socket.conn.close();
}

/**
 * Cookies know no ports and sockets no origins: without this, a page of any other server on the machine would hear and
 * write all that its visitor can. Whoever is no browser names no page. Proxies may keep the host that was asked apart.
 */
function isFromOwnPage({ origin, host, ...headers }: IncomingHttpHeaders): boolean {
  if (origin === undefined) return true;
  const [asked = ''] = String(headers['x-forwarded-host'] ?? host).split(',');
  return URL.canParse(origin) && new URL(origin).host === asked.trim().toLowerCase();
}

export function attachSockets(
  httpServer: HttpServer,
  findWorld: (cookies: Map<string, string>) => World,
  socketAreas: readonly SocketArea[],
): Server {
  const io = new Server(httpServer, {
    path: '/socket.io',
    serveClient: false,
    // The same port carries the development server's own WebSocket.
    destroyUpgrade: false,
    maxHttpBufferSize: 8 * 1024 * 1024,
    allowRequest: ({ headers }, answer) => {
      const isWebSocket = headers.upgrade !== undefined;
      const { faults } = findWorld(parseCookies(headers.cookie));
      const fault = isWebSocket ? faults.take('websocket') : undefined;
      const isRefused = fault !== undefined && fault.kind !== 'delay';
      const decide = () => answer(null, !isRefused && isFromOwnPage(headers));
      if (fault?.kind === 'delay') setTimeout(decide, fault.ms).unref();
      else decide();
    },
  });
  io.use((socket, next) => {
    const cookies = parseCookies(socket.handshake.headers.cookie);
    const world = findWorld(cookies);
    const { token } = socket.handshake.auth;
    const session = findSession(world, token ? String(token) : cookies.get(world.sessionCookie));
    if (session === undefined) {
      next(new Error('Please sign in.'));
      return;
    }
    socket.data = { world, userId: session.userId, sessionId: session.id };
    next();
  });
  io.on('connection', (socket: ClientSocket) => {
    const { world, userId } = socket.data as { world: World; userId: number };
    const call: SocketCall = { world, userId, socket };
    const tellPresence = (online: boolean) => {
      for (const area of socketAreas) area.onPresence?.(world, userId, online);
    };
    if (world.hub.add(userId, socket)) tellPresence(true);
    for (const area of socketAreas) {
      for (const [event, handle] of Object.entries(area.events ?? {})) {
        const answer = handle as (call: SocketCall, ...sent: unknown[]) => void | Promise<void>;
        (socket as Socket).on(event, (payload: unknown, ...rest: unknown[]) => {
          void handleEvent(call, event, () => answer(call, payload ?? {}, ...rest));
        });
      }
    }
    for (const area of socketAreas) area.onConnect?.(call);
    socket.on('disconnect', () => {
      if (world.hub.remove(userId, socket)) tellPresence(false);
    });
  });
  return io;
}
