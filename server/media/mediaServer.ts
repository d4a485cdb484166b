import type { Server as HttpServer, IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocketServer } from 'ws';
import type { JoinGrant } from './joinToken.ts';
import type { MediaRoom } from './mediaRoom.ts';
import { prepareConnections } from './peerConnection.ts';

/** Kits of this kind find the media server by these names; `/rtc/v1` is a newer protocol than this server speaks. */
const SIGNAL_PATH = '/rtc';

export interface Admission {
  room: MediaRoom;
  grant: JoinGrant;
}

/** Lets people into their rooms by a WebSocket on the port of the pages. */
export function attachMediaServer(
  httpServer: HttpServer,
  admit: (request: IncomingMessage, token: string) => Admission | null,
): void {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 * 1024 });
  const rooms = new Set<MediaRoom>();
  const follow = (room: MediaRoom) => {
    rooms.add(room);
    room.onEmpty = () => rooms.delete(room);
  };
  const refuse = (socket: Duplex, status: string) => socket.end(`HTTP/1.1 ${status}\r\n\r\n`);
  httpServer.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    // Not by `URL`, which throws for some paths that a browser can ask for: nobody would catch that here.
    const [pathname = '', query = ''] = (request.url ?? '').split('?');
    const searchParams = new URLSearchParams(query);
    // Others serve their own sockets on this port.
    if (pathname !== SIGNAL_PATH && !pathname.startsWith(`${SIGNAL_PATH}/`)) return;
    socket.on('error', () => socket.destroy());
    if (pathname !== SIGNAL_PATH) {
      refuse(socket, '404 Not Found');
      return;
    }
    const admission = admit(request, searchParams.get('access_token') ?? '');
    if (admission === null) {
      refuse(socket, '401 Unauthorized');
      return;
    }
    const localAddress = request.socket.localAddress ?? '';
    const isBack = searchParams.get('reconnect') === '1';
    follow(admission.room);
    prepareConnections().then(
      () =>
        sockets.handleUpgrade(request, socket, head, (line) => {
          admission.room.enter({ grant: admission.grant, socket: line, localAddress, isBack });
        }),
      () => refuse(socket, '503 Service Unavailable'),
    );
  });
  httpServer.once('close', () => {
    for (const room of rooms) room.abandon();
  });
}
