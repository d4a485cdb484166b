import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import type { World } from '../../world.ts';

const MOST_FILES = 64;

export interface PublishedFile {
  name: string;
  bytes: number;
  sha256: string;
  publishedAt: Date;
  /** Its bytes from this place on. */
  read: (start: number) => ReadableStream<Uint8Array>;
}

/** Models are gigabytes long: each is read through once, and again only when it has changed. */
const digests = new Map<string, Promise<string>>();

async function digest(path: string): Promise<string> {
  const hash = createHash('sha256');
  for await (const chunk of createReadStream(path)) hash.update(chunk as Buffer);
  return hash.digest('hex');
}

async function readFolder(folder: string): Promise<PublishedFile[]> {
  // Without the folder there is no model.
  const names = await readdir(folder).catch(() => []);
  const models = names.filter((name) => /^[\w.-]+\.gguf$/.test(name)).sort();
  return Promise.all(
    models.slice(0, MOST_FILES).map(async (name) => {
      const path = join(folder, name);
      const { size, mtime } = await stat(path);
      const key = `${path}:${size}:${mtime.getTime()}`;
      const known = digests.get(key) ?? digest(path);
      digests.set(key, known);
      return {
        name,
        bytes: size,
        sha256: await known,
        publishedAt: mtime,
        read: (start) =>
          Readable.toWeb(createReadStream(path, { start })) as ReadableStream<Uint8Array>,
      };
    }),
  );
}

const testFiles = new WeakMap<World, PublishedFile[]>();

/**
 * What a test publishes, in Base64 by name. A download that begins before `holdAt` gets no further: nothing more
 * comes, and nothing says so.
 */
export function publishTestFiles(world: World, files: Record<string, string>, holdAt = 0): void {
  const read = (bytes: Buffer<ArrayBuffer>, start: number): ReadableStream<Uint8Array> => {
    if (start >= holdAt) return new Blob([bytes.subarray(start)]).stream();
    return new ReadableStream({
      start: (stream) => stream.enqueue(Uint8Array.from(bytes.subarray(start, holdAt))),
    });
  };
  const published = Object.entries(files).map(([name, content]): PublishedFile => {
    const bytes = Buffer.from(content, 'base64');
    return {
      name,
      bytes: bytes.length,
      sha256: createHash('sha256').update(bytes).digest('hex'),
      publishedAt: new Date(world.now()),
      read: (start) => read(bytes, start),
    };
  });
  testFiles.set(world, published);
}

export async function publishedFiles(world: World): Promise<PublishedFile[]> {
  return testFiles.get(world) ?? (world.modelFolder ? readFolder(world.modelFolder) : []);
}
