/*
 * Answers GET and HEAD requests from a folder of built files. The path is decoded, mapped to a
 * file (index.html for the app's own routes), checked to lie inside the folder, and then streamed
 * with its type, size and cache rule. A missing file is answered here with a 404, so false leaves
 * the response untouched for the caller.
 */
import { createReadStream, statSync } from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, normalize, sep } from 'node:path';
import { pipeline } from 'node:stream';
import { isAppPath } from '../src/contract/appRoutes.ts';

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.png': 'image/png',
  '.webp': 'image/webp',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
};

function fileSize(file: string): number | null {
  // A missing file or a path with a null byte makes statSync throw; both count as not found, as
  // does a directory.
  try {
    const found = statSync(file);
    return found.isFile() ? found.size : null;
  } catch {
    return null;
  }
}

/** Delivers a build as the real server does. False: not a path of the app. */
export function serveStatic(
  folder: string,
  path: string,
  request: IncomingMessage,
  response: ServerResponse,
): boolean {
  if (request.method !== 'GET' && request.method !== 'HEAD') return false;
  let decoded: string;
  try {
    // A broken escape such as '%zz' throws here.
    decoded = decodeURIComponent(path);
  } catch {
    return false;
  }
  const file = normalize(join(folder, isAppPath(decoded) ? 'index.html' : decoded));
  // The separator matters: from '/srv/app', the path '/../app2/x' normalizes to '/srv/app2/x',
  // which begins with the folder's name but not with '/srv/app/'. The folder must come normalized
  // and without a trailing separator, or nothing matches.
  const size = file.startsWith(folder + sep) ? fileSize(file) : null;
  if (size === null) {
    response.writeHead(404, { 'Content-Type': 'text/plain' }).end('Not found');
    return true;
  }
  response.writeHead(200, {
    'Content-Type': types[extname(file)] ?? 'application/octet-stream',
    'Content-Length': size,
    'Cache-Control': decoded.startsWith('/assets/')
      ? 'public, max-age=31536000, immutable'
      : 'no-cache',
  });
  if (request.method === 'HEAD') response.end();
  // Closes the file also when the browser goes away in the middle of it.
  else pipeline(createReadStream(file), response, () => undefined);
  return true;
}
