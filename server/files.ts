import { randomBytes } from 'node:crypto';
import { type Call, Refusal } from './http.ts';
import { defineTable } from './tables.ts';
import type { World } from './world.ts';

interface FileRow {
  id: string;
  type: string;
  size: number;
}

const filesTable = defineTable<FileRow>('files');
const MULTIPART_FRAME = 64 * 1024;

/** The fields of a multipart request; more than `longest` bytes are refused before they are read. */
export async function readForm(call: Call, longest: number): Promise<FormData> {
  if (Number(call.req.header('Content-Length') ?? 0) > longest + MULTIPART_FRAME) {
    throw new Refusal(413, 'This file is too large.');
  }
  try {
    return await call.req.formData();
  } catch {
    throw new Refusal(400, 'The request is not a valid form.');
  }
}

export function fileField(form: FormData, name: string, longest: number): File {
  const file = form.get(name);
  if (!(file instanceof File)) throw new Refusal(400, 'Choose a file to upload.');
  if (file.size > longest) throw new Refusal(413, 'This file is too large.');
  return file;
}

/** Keeps the bytes unchanged and gives their address, `/uploads/<area>/<id>`. */
export async function keepFile(
  world: World,
  area: string,
  file: File,
  type = file.type,
): Promise<string> {
  const id = randomBytes(18).toString('base64url');
  await world.files.write(id, new Uint8Array(await file.arrayBuffer()));
  const url = `/uploads/${area}/${id}`;
  world.table(filesTable).set(url, { id, type, size: file.size });
  return url;
}

/**
 * Answers a GET of such an address. Each area adds the route for its own files, and checks there whether the
 * caller may have them.
 */
export async function sendFile(call: Call): Promise<Response> {
  const world = call.get('world');
  const row = world.table(filesTable).get(call.req.path);
  if (row === undefined) throw new Refusal(404, 'Not found.');
  return call.body(await world.files.read(row.id), 200, {
    'Content-Type': row.type || 'application/octet-stream',
    'Cache-Control': 'private, max-age=31536000, immutable',
    // What people upload must never run as a page or a script of this origin.
    'X-Content-Type-Options': 'nosniff',
    'Content-Security-Policy': "default-src 'none'; sandbox",
  });
}

export async function deleteFile(world: World, url: string): Promise<void> {
  const row = world.table(filesTable).get(url);
  if (row === undefined) return;
  world.table(filesTable).delete(url);
  await world.files.remove(row.id);
}
