/*
 * Relays UDP between pages through sockets in the test's own process, so that one flag can stop
 * the media of a running call. A script in each page rewrites the network candidates it receives
 * for the other side, putting the port of a relay socket in place of the real one. Packets then go
 * from the entrance through an exit socket to the target, and answers return by the same pair.
 * Connect a page before it loads the app, and close the cable at the end, which closes all its
 * sockets.
 */
import { createSocket, type Socket } from 'node:dgram';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';

/**
 * What carries voice and picture between two pages that were opened through it, and can be cut: browsers take only
 * their requests offline.
 */
export class Cable {
  isCut = false;
  private readonly sockets: Socket[] = [];
  /**
   * Holds promises instead of ports, so that two lookups of one target at the same moment share
   * one relay.
   */
  private readonly ways = new Map<string, Promise<number>>();

  /** From now on this page reaches others only through the cable. */
  async connect(page: Page): Promise<void> {
    await page.exposeFunction('portThroughCable', (address: string, port: number) =>
      this.wayTo(address, port),
    );
    await page.addInitScript(() => {
      const { portThroughCable } = window as unknown as {
        portThroughCable: (address: string, port: number) => Promise<number>;
      };
      /** Leaves out every other way to the same page. */
      const divert = async (text: string) => {
        const lines = text.split('\r\n').map(async (line) => {
          if (!/^(a=)?candidate:/.test(line)) return line;
          const [, start, address = '', port] =
            /^(\S+ \d udp \d+) ([\d.]+) (\d+) /i.exec(line) ?? [];
          // Candidates over TCP, with IPv6 or with a host name don't match the pattern and are
          // dropped, since they would lead around the cable.
          if (start === undefined) return null;
          const through = await portThroughCable(address, Number(port));
          return line.replace(`${address} ${port}`, `${address} ${through}`);
        });
        return (await Promise.all(lines)).filter((line) => line !== null).join('\r\n');
      };
      const { setRemoteDescription, addIceCandidate } = RTCPeerConnection.prototype;
      Object.assign(RTCPeerConnection.prototype, {
        async setRemoteDescription(this: RTCPeerConnection, given: RTCSessionDescriptionInit) {
          const sdp = await divert(given.sdp ?? '');
          return Reflect.apply(setRemoteDescription, this, [{ ...given, sdp }]);
        },
        async addIceCandidate(this: RTCPeerConnection, given: RTCIceCandidateInit) {
          const candidate = await divert(given.candidate ?? '');
          // A dropped candidate leaves an empty text, and so does the mark for the end of
          // candidates; neither is handed on.
          if (candidate) await Reflect.apply(addIceCandidate, this, [{ ...given, candidate }]);
        },
      });
    });
  }

  close(): void {
    for (const socket of this.sockets) socket.close();
  }

  private open(): Promise<Socket> {
    const socket = createSocket('udp4');
    this.sockets.push(socket);
    return new Promise((resolve) => socket.bind(0, () => resolve(socket)));
  }

  private wayTo(address: string, port: number): Promise<number> {
    const end = `${address}:${port}`;
    const way = this.ways.get(end) ?? this.makeWay(address, port);
    this.ways.set(end, way);
    return way;
  }

  /** A port that hands on what it gets, and brings every sender their answers. */
  private async makeWay(address: string, port: number): Promise<number> {
    const entrance = await this.open();
    // Each sender gets an exit socket of its own, so an answer arriving there belongs to exactly
    // one sender. The promise is stored before it is awaited, which keeps a burst of first packets
    // from opening several.
    const senders = new Map<string, Promise<Socket>>();
    entrance.on('message', async (packet, from) => {
      const sender = `${from.address}:${from.port}`;
      const exit =
        senders.get(sender) ??
        this.open().then((socket) =>
          socket.on('message', (answer) => {
            if (!this.isCut) entrance.send(answer, from.port, from.address);
          }),
        );
      senders.set(sender, exit);
      if (!this.isCut) (await exit).send(packet, port, address);
    });
    return (entrance.address() as AddressInfo).port;
  }
}
