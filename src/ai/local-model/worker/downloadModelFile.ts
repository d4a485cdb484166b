import { LocalAiError } from '@/ai/local-model/localAiState';
import type { ModelFile } from '@/contract/localModel';
import { text } from '@/i18n/text';
import {
  digestModelFile,
  findModelFile,
  type ModelFileAccess,
  openModelFile,
  storageIsFull,
  writeWhole,
} from './modelFolder';

export const downloadCancelled = () => new DOMException('Download cancelled', 'AbortError');

const downloadFailed = (cause?: unknown) => {
  const message = text('A Osmire AI model file could not be downloaded.');
  return new LocalAiError(message, 'MODEL_DOWNLOAD_FAILED', { cause });
};

const wrongSize = (message: string) => new LocalAiError(message, 'MODEL_SIZE_MISMATCH');

function explain(error: unknown, signal: AbortSignal): unknown {
  if (signal.aborted) return downloadCancelled();
  if (error instanceof DOMException && error.name === 'QuotaExceededError') {
    return storageIsFull(error);
  }
  // `fetch`, and the stream of its answer, fail with it when the network does.
  return error instanceof TypeError ? downloadFailed(error) : error;
}

/** Adds what is missing to the end of the file. */
async function receive(
  file: ModelFileAccess,
  { url, bytes }: ModelFile,
  signal: AbortSignal,
  empty: () => void,
  onBytes: (count: number) => void,
): Promise<void> {
  const present = file.getSize();
  const headers = { Range: `bytes=${present}-` };
  const response = await fetch(url, {
    credentials: 'omit',
    cache: 'no-store',
    signal,
    ...(present > 0 && { headers }),
  });
  if (!response.ok || response.body === null) throw downloadFailed();
  // This server sends the whole file whatever it is asked for.
  if (present > 0 && response.status !== 206) empty();
  const reader = response.body.getReader();
  try {
    for (let position = file.getSize(); ; ) {
      if (signal.aborted) throw downloadCancelled();
      const { value } = await reader.read();
      if (value === undefined) return;
      if (position + value.length > bytes) {
        throw wrongSize(text('A Osmire AI model file had the wrong size.'));
      }
      writeWhole(file, value, position);
      position += value.length;
      onBytes(value.length);
    }
  } finally {
    reader.cancel().catch(() => undefined);
  }
}

/**
 * Goes on from what an earlier attempt has left. `onBytes` gets the size of each piece that is written, and less than
 * zero for what has to be loaded again.
 */
export async function downloadModelFile(
  folder: FileSystemDirectoryHandle,
  entry: ModelFile,
  signal: AbortSignal,
  onBytes: (count: number) => void,
): Promise<void> {
  const file = await openModelFile(await findModelFile(folder, entry.path, { create: true }));
  const empty = () => {
    onBytes(-Math.min(file.getSize(), entry.bytes));
    file.truncate(0);
  };
  const isIntact = async () => (await digestModelFile(file, signal)) === entry.sha256;
  try {
    if (file.getSize() === entry.bytes && (await isIntact())) return;
    if (file.getSize() >= entry.bytes) empty();
    await receive(file, entry, signal, empty, onBytes);
    if (file.getSize() !== entry.bytes) {
      throw wrongSize(text('A Osmire AI model file is incomplete.'));
    }
    if (!(await isIntact())) {
      empty();
      const message = text('A Osmire AI model file failed its integrity check.');
      throw new LocalAiError(message, 'MODEL_CORRUPT');
    }
  } catch (error) {
    throw explain(error, signal);
  } finally {
    file.close();
  }
}
