import { sha256 } from '@noble/hashes/sha2.js';
import { LocalAiError } from '@/ai/local-model/localAiState';
import { text } from '@/i18n/text';
import { hexEncode } from '@/lib/bytes';
import { nextTurn } from '@/lib/nextTurn';

/**
 * An open file that nobody else can open, in no other tab either. What is written stays when the tab closes in the
 * middle, where `createWritable` keeps nothing before its end. Only workers have it.
 */
export interface ModelFileAccess {
  getSize(): number;
  read(buffer: Uint8Array, options: { at: number }): number;
  write(bytes: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  flush(): void;
  close(): void;
}

interface WorkerFileHandle extends FileSystemFileHandle {
  createSyncAccessHandle(): Promise<ModelFileAccess>;
}

const FOLDER = 'osmire-ai';
const PIECE = 4 * 1024 * 1024;

export const isMissing = (error: unknown): boolean =>
  error instanceof DOMException && error.name === 'NotFoundError';

export const modelBusy = () =>
  new LocalAiError(text('Osmire AI is busy with its model in another tab.'), 'MODEL_BUSY');

export const storageIsFull = (cause?: unknown) =>
  new LocalAiError(
    text('There is not enough browser storage for Osmire AI. Free some space and try again.'),
    'INSUFFICIENT_STORAGE',
    { cause },
  );

/** On a full disk `write` does not fail: it gives another number, in Chromium even a larger one. */
export function writeWhole(file: ModelFileAccess, bytes: Uint8Array, at: number): void {
  if (file.write(bytes, { at }) !== bytes.length) throw storageIsFull();
}

/** The folder of everything that the model keeps on this device. */
export async function openModelFolder(): Promise<FileSystemDirectoryHandle> {
  try {
    const root = await navigator.storage.getDirectory();
    return await root.getDirectoryHandle(FOLDER, { create: true });
  } catch (cause) {
    const message = text('This browser cannot keep the Osmire AI model safely.');
    throw new LocalAiError(message, 'OPFS_UNAVAILABLE', { cause });
  }
}

/** `path` has its segments separated by "/". */
export async function findModelFile(
  folder: FileSystemDirectoryHandle,
  path: string,
  options: { create: boolean },
): Promise<FileSystemFileHandle> {
  const folders = path.split('/');
  const name = folders.pop();
  if (!name)
    throw new LocalAiError(text('A Osmire AI model path is invalid.'), 'MODEL_PATH_INVALID');
  let parent = folder;
  for (const each of folders) parent = await parent.getDirectoryHandle(each, options);
  return parent.getFileHandle(name, options);
}

export async function openModelFile(handle: FileSystemFileHandle): Promise<ModelFileAccess> {
  try {
    return await (handle as WorkerFileHandle).createSyncAccessHandle();
  } catch (error) {
    const isOpen = error instanceof DOMException && error.name === 'NoModificationAllowedError';
    throw isOpen ? modelBusy() : error;
  }
}

/** In pieces, because models are larger than memory. Messages to the worker get their turn in between. */
export async function digestModelFile(
  file: ModelFileAccess,
  signal?: AbortSignal,
): Promise<string> {
  const hash = sha256.create();
  const size = file.getSize();
  const piece = new Uint8Array(Math.min(PIECE, size));
  for (let position = 0; position < size; position += piece.length) {
    signal?.throwIfAborted();
    hash.update(piece.subarray(0, file.read(piece, { at: position })));
    await nextTurn();
  }
  return hexEncode(hash.digest());
}
