import { randomBytes } from 'node:crypto';
import { countPixels, MAX_PIXELS } from '../src/lib/pictureSize.ts';
import type { FileStore } from './fileStore.ts';
import { type Call, Refusal, requireSameSession } from './http.ts';
import { parseMultipart, type UploadedFile } from './multipart.ts';
import { defineTable } from './tables.ts';
import type { World } from './world.ts';

interface FileRow {
  id: string;
  type: string;
  size: number;
}

const filesTable = defineTable<FileRow>('files');
const MULTIPART_FRAME = 64 * 1024;
const LONGEST_PICTURE = 10 * 1024 * 1024;
const PICTURE_TYPE = /^image\/(png|jpeg|gif|webp|heic|heif|avif)$/;

export type Form = Map<string, string | UploadedFile>;

async function readBytes(call: Call, longest: number): Promise<Buffer<ArrayBuffer>> {
  const length = Number(call.req.header('Content-Length') ?? 0);
  if (length > longest + MULTIPART_FRAME) throw new Refusal(413, 'This file is too large.');
  // Filled in place: joining the pieces afterwards would hold a large file twice.
  const body = Buffer.allocUnsafeSlow(length);
  let filled = 0;
  for await (const chunk of call.env.incoming as AsyncIterable<Buffer>) {
    filled += chunk.copy(body, filled);
  }
  requireSameSession(call);
  return body.subarray(0, filled);
}

/** The fields of a multipart request; more than `longest` bytes are refused before they are read. */
export async function readForm(call: Call, longest: number): Promise<Form> {
  const body = await readBytes(call, longest);
  const form = parseMultipart(body, call.req.header('Content-Type') ?? '');
  if (form === null) throw new Refusal(400, 'The request is not a valid form.');
  return form;
}

export function fileField(form: Form, name: string, longest: number): UploadedFile {
  const file = form.get(name);
  if (typeof file !== 'object') throw new Refusal(400, 'Choose a file to upload.');
  if (file.size > longest) throw new Refusal(413, 'This file is too large.');
  return file;
}

/** Drawn, it would stop the page of everybody who sees it, however small the file is. */
export function refuseLargePicture({ bytes }: UploadedFile, maxPixels = MAX_PIXELS): void {
  if (countPixels(Uint8Array.from(bytes).buffer) > maxPixels) {
    throw new Refusal(413, 'This picture has too many pixels.');
  }
}

/** A form of which one field is a picture. */
export async function readPicture(
  call: Call,
  name = 'file',
  longest = LONGEST_PICTURE,
): Promise<{ form: Form; picture: UploadedFile }> {
  const form = await readForm(call, longest);
  const picture = fileField(form, name, longest);
  if (!PICTURE_TYPE.test(picture.type)) throw new Refusal(400, 'Choose a picture.');
  refuseLargePicture(picture);
  return { form, picture };
}

/** Keeps the bytes unchanged and gives their address, `/uploads/<area>/<id>`. */
export async function keepFile(
  world: World,
  area: string,
  file: UploadedFile,
  type = file.type,
): Promise<string> {
  const id = randomBytes(18).toString('base64url');
  await world.files.write(id, file.bytes);
  const url = `/uploads/${area}/${id}`;
  world.table(filesTable).set(url, { id, type, size: file.size });
  return url;
}

/**
 * Answers a GET of such an address. Each area adds the route for its own files, and checks there whether the
 * caller may have them. What not everybody may see must not stay in the browser for the next account.
 */
export async function sendFile(call: Call, isPrivate = false): Promise<Response> {
  const world = call.get('world');
  const row = world.table(filesTable).get(call.req.path);
  if (row === undefined) throw new Refusal(404, 'Not found.');
  return call.body(await world.files.read(row.id), 200, {
    'Content-Type': row.type || 'application/octet-stream',
    'Cache-Control': isPrivate ? 'no-store' : 'private, max-age=31536000, immutable',
    // What people upload must never run as a page or a script of this origin.
    'X-Content-Type-Options': 'nosniff',
    'Content-Security-Policy': "default-src 'none'; sandbox",
  });
}

/** Writes every file that the world has into another store. */
export async function copyFiles(world: World, target: FileStore): Promise<void> {
  for (const { id } of world.table(filesTable).all()) {
    await target.write(id, await world.files.read(id));
  }
}

export async function deleteFile(world: World, url: string): Promise<void> {
  const row = world.table(filesTable).get(url);
  if (row === undefined) return;
  world.table(filesTable).delete(url);
  await world.files.remove(row.id);
}
