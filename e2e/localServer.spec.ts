/*
 * Runs the project's development and preview servers on free ports and sends them what browsers
 * rarely would: broken addresses, connections cut short, foreign origins and oversized bodies.
 * `start` gives a port and notes in `leftovers` what must be undone, and `send` writes each
 * request by hand, because `fetch` would refuse or correct some of them. The test about STUN does
 * without these servers and talks to the port from `stunPort` over UDP.
 */
import { createSocket, Socket } from 'node:dgram';
import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from '@playwright/test';
import { createServer, preview, resolveConfig } from 'vite';
import { stunPort } from '../server/media/stun.ts';

/** What is kept under the port of a server that a test has started. */
const keptFolder = (port: number) => join('.local-server', String(port));
/**
 * Undone from the last to the first: a server closes before its kept folder goes, and its
 * temporary folder goes after that. Emptying the list with `splice` leaves nothing over for the
 * next test.
 */
const leftovers: (() => unknown)[] = [];

test.afterEach(async () => {
  for (const remove of leftovers.splice(0).reverse()) await remove();
});

function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'osmire-server-'));
  leftovers.push(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

const starts = {
  'npm run dev': async () => {
    const server = await createServer({
      logLevel: 'silent',
      cacheDir: makeFolder(),
      optimizeDeps: { noDiscovery: true },
      server: { port: 0 },
    });
    await server.listen();
    return server;
  },
  'npm start': async () => {
    const outDir = makeFolder();
    // An empty page in a folder of its own lets the preview start without a build of the app.
    writeFileSync(join(outDir, 'index.html'), '');
    return preview({ logLevel: 'silent', build: { outDir }, preview: { port: 0 } });
  },
};

/** Gives the port. */
async function start(command: keyof typeof starts): Promise<number> {
  const server = await starts[command]();
  // `address()` gives null for a server that does not listen and a string for a pipe, and neither
  // has a port.
  const address = server.httpServer?.address() ?? null;
  if (address === null || typeof address === 'string') throw new Error('It has no port.');
  const { port } = address;
  leftovers.push(
    () => rmSync(keptFolder(port), { recursive: true, force: true }),
    () => server.close(),
  );
  return port;
}

/** Gives the first line of the answer: empty, if the server hangs up instead. */
function send(port: number, request: string, headers: Record<string, string>, body = '') {
  // Headers of the caller come last, so a `Host` among them replaces the default one.
  const lines = Object.entries({ Host: `localhost:${port}`, ...headers });
  const head = lines.map(([name, value]) => `${name}: ${value}\r\n`).join('');
  const socket = connect(port, 'localhost');
  const answer = new Promise<string>((resolve) => {
    // Whichever event comes first settles the promise, so the `close` after an answer changes
    // nothing.
    socket.once('data', (data) => resolve(data.toString().split('\r\n')[0] ?? ''));
    socket.once('close', () => resolve(''));
  });
  // It may hang up before it has read everything.
  socket.on('error', () => undefined);
  socket.write(`${request} HTTP/1.1\r\n${head}\r\n${body}`);
  return { socket, answer };
}

function openSocket(port: number, path: string, headers: Record<string, string> = {}) {
  return send(port, `GET ${path}`, {
    Connection: 'Upgrade',
    Upgrade: 'websocket',
    'Sec-WebSocket-Version': '13',
    'Sec-WebSocket-Key': 'AAAAAAAAAAAAAAAAAAAAAA==',
    ...headers,
  });
}

const isUp = async (port: number) => (await fetch(`http://localhost:${port}/api/health`)).ok;

test('the development server hands out its sources, not what people have written', async () => {
  const port = await start('npm run dev');
  const origin = `http://localhost:${port}`;
  // Shows that files of the project are handed out at all. Otherwise the checks below would also
  // pass on a server that serves nothing.
  expect((await fetch(`${origin}/package.json`)).status).toBe(200);
  // The mask drops the file type bits and leaves the permissions: everything for the owner,
  // nothing for others.
  expect(statSync('.local-server').mode & 0o777).toBe(0o700);
  const file = `/${keptFolder(port)}/world.jsonl`;
  for (const path of [file, `${file}?import&raw`, `/@fs${process.cwd()}${file}`]) {
    expect(await (await fetch(origin + path)).text(), path).not.toContain('tables');
  }
  const { server } = await resolveConfig({}, 'serve');
  // Without a config file this is Vite's own list. The project may add to it, but must not lose an
  // entry.
  const { server: ofVite } = await resolveConfig({ configFile: false }, 'serve');
  expect(server.fs.deny).toEqual(expect.arrayContaining(ofVite.fs.deny));
});

for (const command of ['npm run dev', 'npm start'] as const) {
  test(`${command} survives connections that break off, and addresses that nobody can read`, async () => {
    const port = await start(command);
    // The bracket opens an IPv6 address and is not closed, so no URL can be made of this.
    const { socket: reader, answer: refusal } = send(port, 'GET http://[bad/', {});
    expect(await refusal).toBe('HTTP/1.1 400 Bad Request');
    reader.destroy();
    for (const path of [
      '/nobody',
      '/socket.io',
      '/socket.io/?EIO=4&transport=websocket',
      '/rtc',
      '/rtc/v1',
    ]) {
      const { socket, answer } = openSocket(port, path);
      // What Vite keeps open is never answered.
      await Promise.race([answer, new Promise((resolve) => setTimeout(resolve, 300))]);
      // Sends a reset instead of an orderly end, which reaches the server as a connection error.
      socket.resetAndDestroy();
    }
    expect(await isUp(port)).toBe(true);
  });
}

test('who names no port gets no answer to where they are, and ends nothing', async () => {
  const sockets: Socket[] = [];
  const { bind } = Socket.prototype;
  // Notes each UDP socket that is bound while `stunPort` starts, as the test has no other hold on
  // them. The original method is put back even if the start fails.
  Socket.prototype.bind = function note(this: Socket, ...args: unknown[]) {
    sockets.push(this);
    return Reflect.apply(bind, this, args);
  };
  const port = await stunPort().finally(() => {
    Socket.prototype.bind = bind;
  });
  // A STUN binding request without attributes: type 1 at the start, the magic cookie at byte 4,
  // and zeros for the length and the transaction id.
  const question = Buffer.alloc(20);
  question.writeUInt16BE(1, 0);
  question.writeUInt32BE(0x2112a442, 4);
  const stranger = { address: '127.0.0.1', family: 'IPv4', port: 0, size: question.length };
  for (const socket of sockets) {
    // Handed straight to the listeners, since a real sender would have a port other than 0.
    socket.emit('message', question, stranger);
    // Two errors, because a listener added with `once` would catch the first one, and an `error`
    // without a listener is thrown.
    for (let failure = 0; failure < 2; failure += 1)
      socket.emit('error', new Error('No way there'));
  }
  const person = createSocket('udp4');
  leftovers.push(() => person.close());
  const answer = new Promise<Buffer>((resolve) => person.once('message', resolve));
  person.send(question, port, '127.0.0.1');
  // The success response to a binding request: the port still answers after all of the above.
  expect((await answer).readUInt16BE(0)).toBe(0x0101);
});

test('a page of another server on the machine gets no socket', async () => {
  const port = await start('npm start');
  const path = '/socket.io/?EIO=4&transport=websocket';
  const ask = async (headers: Record<string, string>) => {
    const { socket, answer } = openSocket(port, path, headers);
    // The second word of the status line, such as 101. If the server hangs up, it is undefined and
    // matches none of the expected values.
    const [, status] = (await answer).split(' ');
    socket.destroy();
    return status;
  };
  // The origin has to fit the host that was asked for: `Chat.example` and `chat.example` count as
  // the same, and a forwarded host counts too. `port + 1` shows that the same machine is not
  // enough.
  const statuses = {
    'no browser': await ask({}),
    'the own page': await ask({ Origin: `http://localhost:${port}` }),
    'by another name': await ask({ Host: 'Chat.example', Origin: 'https://chat.example' }),
    'behind a proxy': await ask({
      'X-Forwarded-Host': 'chat.example',
      Origin: 'https://chat.example',
    }),
    'another port': await ask({ Origin: `http://localhost:${port + 1}` }),
    'a page without an address': await ask({ Origin: 'null' }),
  };
  expect(statuses).toEqual({
    'no browser': '101',
    'the own page': '101',
    'by another name': '101',
    'behind a proxy': '101',
    'another port': '400',
    'a page without an address': '400',
  });
});

test('more than anybody has to say is not read to its end', async () => {
  const port = await start('npm start');
  const own = { Cookie: 'csrf_token=a', 'X-CSRF-Token': 'a', 'Content-Type': 'application/json' };
  // The size line of a chunk is hexadecimal, here 2625a00 for 40,000,000 bytes. The closing chunk
  // of size 0 is not sent.
  const chunk = `${(40e6).toString(16)}\r\n${' '.repeat(40e6)}`;
  // Neither body is ever complete. The first announces 600 million bytes and sends one, so the
  // refusal has to come from the header; the second gives no total, so it has to come while
  // reading.
  for (const [headers, body] of [
    [{ 'Content-Length': '600000000' }, '{'],
    [{ 'Transfer-Encoding': 'chunked' }, chunk],
  ] as const) {
    const request = 'POST /api/auth/login/init';
    const { socket, answer } = send(port, request, { ...own, ...headers }, body);
    expect(await answer).toBe('HTTP/1.1 413 Payload Too Large');
    socket.destroy();
  }
});
