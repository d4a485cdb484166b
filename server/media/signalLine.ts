import { SignalRequest, SignalResponse } from '@livekit/protocol';
import type { RawData, WebSocket } from 'ws';

type Fields<Message> = Message extends new (
  fields?: infer Known,
) => unknown
  ? NonNullable<Known>
  : never;
/** What the server says, by its `case`. */
export type Reply = NonNullable<Fields<typeof SignalResponse>['message']>;
export type Request = SignalRequest['message'];

/** The kit refuses a server without a version. */
export const serverInfo = { protocol: 16, version: '1.0.0' };

/** Browsers answer a ping by themselves, also for a page that sleeps. */
const PING_INTERVAL = 8000;

interface LineEvents {
  request: (request: Request) => void;
  closed: () => void;
}

/** The WebSocket by which somebody's kit and the media server agree on everything but the media. */
export class SignalLine {
  private isAlive = true;
  private readonly pings: NodeJS.Timeout;

  constructor(
    private readonly socket: WebSocket,
    events: LineEvents,
  ) {
    this.pings = setInterval(() => this.ping(), PING_INTERVAL);
    socket.on('pong', () => {
      this.isAlive = true;
    });
    socket.on('message', (data: RawData) => {
      const bytes = Array.isArray(data) ? Buffer.concat(data) : Buffer.from(data as Buffer);
      let request: SignalRequest;
      try {
        request = SignalRequest.fromBinary(bytes);
      } catch {
        socket.terminate();
        return;
      }
      events.request(request.message);
    });
    socket.on('error', () => socket.terminate());
    socket.on('close', () => {
      clearInterval(this.pings);
      events.closed();
    });
  }

  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN;
  }

  send(message: Reply): void {
    if (this.isOpen) this.socket.send(new SignalResponse({ message }).toBinary());
  }

  close(): void {
    this.socket.close(1000);
  }

  /** As a network does that breaks. */
  cut(): void {
    this.socket.terminate();
  }

  private ping(): void {
    if (!this.isAlive) {
      this.socket.terminate();
      return;
    }
    this.isAlive = false;
    this.socket.ping();
  }
}
