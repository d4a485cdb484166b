import { createSocket } from 'node:dgram';
import type { AddressInfo } from 'node:net';

const BINDING_REQUEST = 0x0001;
const BINDING_SUCCESS = 0x0101;
const XOR_MAPPED_ADDRESS = 0x0020;
const MAGIC_COOKIE = 0x2112a442;
const HEADER_BYTES = 20;

/** Tells a device the address from which it was heard; null for anything but that question. */
function answerBinding(request: Buffer, address: string, port: number): Buffer | null {
  if (request.length < HEADER_BYTES || request.readUInt16BE(0) !== BINDING_REQUEST) return null;
  if (request.readUInt32BE(4) !== MAGIC_COOKIE) return null;
  const answer = Buffer.alloc(HEADER_BYTES + 12);
  answer.writeUInt16BE(BINDING_SUCCESS, 0);
  answer.writeUInt16BE(12, 2);
  // The cookie and the id of the question.
  request.copy(answer, 4, 4, HEADER_BYTES);
  answer.writeUInt16BE(XOR_MAPPED_ADDRESS, 20);
  answer.writeUInt16BE(8, 22);
  answer.writeUInt8(1, 25);
  answer.writeUInt16BE(port ^ (MAGIC_COOKIE >>> 16), 26);
  const bytes = Buffer.from(address.split('.').map(Number));
  answer.writeUInt32BE((bytes.readUInt32BE(0) ^ MAGIC_COOKIE) >>> 0, 28);
  return answer;
}

let listening: Promise<number> | undefined;

/** The port of this process, opened when the first device asks for it. */
export function stunPort(): Promise<number> {
  listening ??= new Promise((resolve, reject) => {
    const socket = createSocket('udp4');
    socket.on('message', (request, { address, port }) => {
      const answer = answerBinding(request, address, port);
      // Anybody can name the port 0, for which `send` throws.
      if (answer !== null && port > 0) socket.send(answer, port, address);
    });
    // For as long as it is open: where an answer cannot go, it has an error, which would end the process.
    socket.on('error', reject);
    socket.bind(0, () => resolve((socket.address() as AddressInfo).port));
    // It keeps no server running that is about to stop.
    socket.unref();
  });
  return listening;
}
