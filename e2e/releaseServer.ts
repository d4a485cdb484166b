import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build, preview } from 'vite';

export interface ReleaseServer {
  /** The primary server of the app; its failover is the same server by its other name. */
  origin: string;
  failoverOrigin: string;
  /** What the primary server does with pages of the app. */
  pages: 'served' | 'redirected' | 'failing' | 'hanging';
  /** It answers nothing at all, by neither name. */
  isStopped: boolean;
  /** Replaces everything that the server delivers, old scripts included. */
  publish: (release: 'first' | 'second') => void;
  close: () => Promise<void>;
}

/** A server that goes through outages and releases while browsers are using it. */
export async function startReleaseServer(): Promise<ReleaseServer> {
  process.env.OSMIRE_TEST_SERVER = '1';
  const folder = mkdtempSync(join(tmpdir(), 'osmire-releases-'));
  const delivered = join(folder, 'delivered');

  const server: ReleaseServer = {
    origin: '',
    failoverOrigin: '',
    pages: 'served',
    isStopped: false,
    publish: (release) => {
      rmSync(delivered, { recursive: true, force: true });
      cpSync(join(folder, release), delivered, { recursive: true });
    },
    close: async () => {
      await running.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };

  const running = await preview({
    logLevel: 'silent',
    build: { outDir: delivered },
    preview: { port: 0, host: true },
    plugins: [
      {
        name: 'outages',
        enforce: 'pre',
        configurePreviewServer: ({ middlewares }) => {
          middlewares.use((request, response, next) => {
            const isPrimary = request.headers.host?.startsWith('localhost');
            const isPage = /^\/(chat|login|register)/.test(request.url ?? '');
            if (server.isStopped) request.socket.destroy();
            else if (!isPage || !isPrimary || server.pages === 'served') next();
            else if (server.pages === 'failing') response.writeHead(503).end('Down');
            else if (server.pages === 'redirected') {
              if (request.url?.startsWith('/login')) next();
              else response.writeHead(302, { Location: '/login' }).end();
            }
          });
        },
      },
    ],
  });
  const { port } = running.httpServer.address() as AddressInfo;
  server.origin = `http://localhost:${port}`;
  server.failoverOrigin = `http://127.0.0.1:${port}`;

  process.env.VITE_PRIMARY_HOST = 'localhost';
  process.env.VITE_FAILOVER_ORIGIN = server.failoverOrigin;
  for (const release of ['first', 'second']) {
    // Any change of the app will do; this one changes a page that is loaded late.
    process.env.VITE_ANDROID_APP_PAGE = `/${release}`;
    await build({
      logLevel: 'silent',
      build: { outDir: join(folder, release), reportCompressedSize: false },
    });
  }
  server.publish('first');
  return server;
}
