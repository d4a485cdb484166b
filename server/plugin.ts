import type { Server as HttpServer, IncomingMessage, ServerResponse } from 'node:http';
import { join } from 'node:path';
import { getRequestListener } from '@hono/node-server';
import { getCookie } from 'hono/cookie';
import type { Plugin, PreviewServer, ViteDevServer } from 'vite';
import { httpAreas } from './areas/areas.ts';
import { addControlRoutes } from './control.ts';
import { createApi } from './http.ts';
import { keepWorld } from './snapshot.ts';
import { attachSockets } from './sockets.ts';
import { serveStatic } from './static.ts';
import { World } from './world.ts';

const WORLD_COOKIE = 'osmire_world';

export interface LocalServerOptions {
  /** Tests get worlds of their own, kept nowhere, and may inject faults. */
  forTests: boolean;
}

/** Mounts the local server beside the pages, so that app, API and socket share one origin. */
export function localServer({ forTests }: LocalServerOptions): Plugin {
  const worlds = new Map<string, World>();
  const log = (line: string) => {
    if (!forTests || process.env.OSMIRE_SERVER_LOG) console.log(`[server] ${line}`);
  };
  const findWorld = (cookie: string | undefined): World => {
    const name = (forTests && cookie) || 'main';
    let world = worlds.get(name);
    if (world === undefined) {
      world = new World(name, log);
      if (!forTests) keepWorld(world, join(process.cwd(), '.local-server', 'world.jsonl'));
      worlds.set(name, world);
    }
    return world;
  };

  const api = createApi((call) => findWorld(getCookie(call, WORLD_COOKIE)));
  for (const addArea of httpAreas) addArea(api);
  if (forTests) addControlRoutes(api);
  const answerApi = getRequestListener(api.fetch, { overrideGlobalObjects: false });

  const mount = (server: ViteDevServer | PreviewServer, distFolder: string | null) => {
    server.middlewares.use((request: IncomingMessage, response: ServerResponse, next) => {
      const path = (request.url ?? '/').split('?')[0] ?? '/';
      if (/^\/(api|uploads)(\/|$)/.test(path)) void answerApi(request, response);
      else if (distFolder === null || !serveStatic(distFolder, path, request, response)) next();
    });
    if (server.httpServer !== null) {
      attachSockets(server.httpServer as HttpServer, (cookies) =>
        findWorld(cookies.get(WORLD_COOKIE)),
      );
    }
  };

  return {
    name: 'osmire-local-server',
    configureServer: (server) => mount(server, null),
    configurePreviewServer: (server) =>
      mount(server, join(server.config.root, server.config.build.outDir)),
  };
}
