import { chmodSync, mkdirSync } from 'node:fs';
import type { Server as HttpServer, IncomingMessage, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join, resolve } from 'node:path';
import type { Duplex } from 'node:stream';
import { getRequestListener } from '@hono/node-server';
import { getCookie } from 'hono/cookie';
import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { httpAreas, socketAreas } from './areas/areas.ts';
import { admitToRoom } from './areas/rooms/joining.ts';
import { endAbandonedRooms } from './areas/rooms/liveRooms.ts';
import { addControlRoutes } from './control.ts';
import { createApi } from './http.ts';
import { attachMediaServer } from './media/mediaServer.ts';
import { appointOwners } from './rows/users.ts';
import { copySampleWorld, startTermsAnew } from './sampleWorld.ts';
import { keepWorld } from './snapshot.ts';
import { attachSockets, parseCookies } from './sockets.ts';
import { serveStatic } from './static.ts';
import { World } from './world.ts';

const WORLD_COOKIE = 'osmire_world';
const KEPT_FOLDER = '.local-server';
/** Vite gives every other file of the project to whoever asks. A list of one's own replaces Vite's, which comes first. */
const secretFiles = [
  '.env',
  '.env.*',
  '*.{crt,pem,key,p12,pfx,cer,der}',
  '.npmrc',
  '.yarnrc.yml',
  '**/.git/**',
  `**/${KEPT_FOLDER}/**`,
];
/** `npm start -- --mode sample` serves the world of `sample/`. */
const SAMPLE_MODE = 'sample';
/** Its own, because the browser keeps the keys of its accounts apart from others by this. */
const SAMPLE_PORT = 4200;

interface LocalServerOptions {
  /** Tests get worlds of their own, kept nowhere, and may inject faults. */
  forTests: boolean;
}

type FindWorld = (cookie: string | undefined) => World;

function testWorlds(): FindWorld {
  const worlds = new Map<string, World>();
  const log = process.env.OSMIRE_SERVER_LOG ? console.log : () => undefined;
  return (name = 'main') => {
    const world = worlds.get(name) ?? new World(name, log);
    worlds.set(name, world);
    return world;
  };
}

/**
 * The browser keeps the keys of an account by origin, so its server data are kept by port: two servers at the
 * same time never write into each other's files.
 */
function keptWorld(httpServer: HttpServer, root: string, isSample: boolean): FindWorld {
  let kept: World | undefined;
  // Not earlier: a restarted development server begins to listen when the one before has saved and closed.
  httpServer.once('listening', () => {
    const { port } = httpServer.address() as AddressInfo;
    const world = new World(String(port), (line) => console.log(`[server] ${line}`));
    // Cookies know no ports: signing in here would sign out of the server beside this one.
    world.sessionCookie += `_${port}`;
    const allKept = join(root, KEPT_FOLDER);
    mkdirSync(allKept, { recursive: true });
    // Sessions and pictures lie there: they are for nobody else who uses this machine.
    chmodSync(allKept, 0o700);
    const folder = join(allKept, String(port));
    const isNewSample = isSample && copySampleWorld(join(root, 'sample', 'world'), folder);
    httpServer.once('close', keepWorld(world, folder));
    if (isNewSample) startTermsAnew(world);
    appointOwners(world);
    endAbandonedRooms(world);
    world.modelFolder = join(root, 'local-model');
    kept = world;
  });
  return () => {
    if (kept === undefined) throw new Error('The server is not listening yet.');
    return kept;
  };
}

/** Vite throws for some addresses that anybody can ask for, and nobody would catch that: the process would end. */
function guardRequests(httpServer: HttpServer): void {
  const listeners = httpServer.listeners('request');
  httpServer.removeAllListeners('request');
  httpServer.on('request', (request: IncomingMessage, response: ServerResponse) => {
    try {
      for (const answer of listeners) answer.call(httpServer, request, response);
    } catch {
      response.writeHead(400).end();
    }
  });
}

/**
 * A socket that nobody listens to ends the process when its other end resets it. `isAlone`: nobody but this server has
 * sockets here, so that whatever else is asked for is closed.
 */
function guardUpgrades(httpServer: HttpServer, isAlone: boolean): void {
  httpServer.on('upgrade', ({ url = '' }: IncomingMessage, socket: Duplex) => {
    socket.on('error', () => socket.destroy());
    if (isAlone && !/^\/(socket\.io\/|rtc([/?]|$))/.test(url)) socket.destroy();
  });
}

/** Mounts the local server beside the pages, so that app, API and socket share one origin. */
export function localServer({ forTests }: LocalServerOptions): Plugin {
  const mount = (server: ViteDevServer | PreviewServer, distFolder: string | null) => {
    const httpServer = server.httpServer as HttpServer | null;
    if (httpServer === null) return;
    const findWorld = forTests
      ? testWorlds()
      : keptWorld(httpServer, server.config.root, server.config.mode === SAMPLE_MODE);

    const api = createApi((call) => findWorld(getCookie(call, WORLD_COOKIE)));
    for (const addArea of httpAreas) addArea(api);
    if (forTests) addControlRoutes(api);
    const answerApi = getRequestListener(api.fetch, { overrideGlobalObjects: false });

    server.middlewares.use((request: IncomingMessage, response: ServerResponse, next) => {
      const path = (request.url ?? '/').split('?')[0] ?? '/';
      if (/^\/(api|uploads|rtc)(\/|$)/.test(path)) void answerApi(request, response);
      else if (distFolder === null || !serveStatic(distFolder, path, request, response)) next();
    });
    guardRequests(httpServer);
    guardUpgrades(httpServer, distFolder !== null);
    attachSockets(httpServer, (cookies) => findWorld(cookies.get(WORLD_COOKIE)), socketAreas);
    attachMediaServer(httpServer, ({ headers }, token) =>
      admitToRoom(findWorld(parseCookies(headers.cookie).get(WORLD_COOKIE)), token),
    );
  };

  return {
    name: 'osmire-local-server',
    config: ({ preview }, { mode }) => ({
      server: { fs: { deny: secretFiles } },
      ...(mode === SAMPLE_MODE && { preview: { port: preview?.port ?? SAMPLE_PORT } }),
    }),
    configureServer: (server) => mount(server, null),
    configurePreviewServer: (server) =>
      mount(server, resolve(server.config.root, server.config.build.outDir)),
  };
}
