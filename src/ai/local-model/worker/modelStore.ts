/*
 * Keeps the model's files on the device, a folder for each version beside a pointer file that
 * holds the manifest of the installed one. `install` clears out other versions, downloads what is
 * missing, verifies the whole and only then moves the pointer, so the version before stays
 * installed until the new one has passed. `installed` trusts nothing but a readable pointer, and
 * `file` serves only paths that its manifest lists. No state is held in memory: the methods read
 * the folder anew.
 */
import { LocalAiError } from '@/ai/local-model/localAiState';
import type { ModelManifest } from '@/contract/localModel';
import { text } from '@/i18n/text';
import { utf8Encode } from '@/lib/bytes';
import { isRecord } from '@/lib/isRecord';
import { downloadCancelled, downloadModelFile } from './downloadModelFile';
import {
  digestModelFile,
  findModelFile,
  isMissing,
  modelBusy,
  openModelFile,
  openModelFolder,
  storageIsFull,
  writeWhole,
} from './modelFolder';
import { validateModelManifest } from './modelManifest';

/** Names the installed version. It is written last, so that half a model never counts as one. */
const POINTER = 'current.json';
const MAX_POINTER = 2 * 1024 * 1024;
/** A folder for each version, named by it. */
const MODELS = 'models';
/**
 * Left free on top of the download, 64 MiB.
 */
const SPARE_BYTES = 64 * 1024 * 1024;
const SPACE = 0x20;

export interface InstallProgress {
  downloadedBytes: number;
  currentFile: string | null;
  verifying: boolean;
}

/**
 * With `create: false` a missing folder rejects with NotFoundError, which `verify` turns into its
 * own message and `presentBytes` counts as nothing.
 */
async function openVersion(version: string, options: { create: boolean }) {
  const folder = await openModelFolder();
  const models = await folder.getDirectoryHandle(MODELS, options);
  return models.getDirectoryHandle(version, options);
}

/**
 * A browser that gives no estimate counts as having room; a full disk then shows only when a write
 * falls short.
 */
async function hasRoomFor(bytes: number): Promise<boolean> {
  const { quota, usage } = await navigator.storage.estimate().catch((): StorageEstimate => ({}));
  return quota === undefined || usage === undefined || quota - usage >= bytes + SPARE_BYTES;
}

async function writePointer(manifest: ModelManifest): Promise<void> {
  const handle = await findModelFile(await openModelFolder(), POINTER, { create: true });
  const file = await openModelFile(handle);
  try {
    const pointer = { schema: 1, committedAt: new Date().toISOString(), manifest };
    const size = file.getSize();
    // The file never shrinks: a shorter pointer is padded to the old size with spaces, which
    // JSON.parse ignores. UTF-8 needs at least one byte per character of length, so the difference
    // below is never negative. With 900 bytes there and 1000 to write, 100 spaces go in at 900 and
    // then all 1000 bytes at 0; with 700 to write, the text is padded to 900 and nothing is added.
    const bytes = utf8Encode(JSON.stringify(pointer).padEnd(size));
    // Spaces first: when there is no room for more, the pointer to the version before is still whole.
    writeWhole(file, new Uint8Array(bytes.length - size).fill(SPACE), size);
    writeWhole(file, bytes, 0);
    file.flush();
  } finally {
    file.close();
  }
}

/**
 * An undefined version matches no folder, so callers may pass one. Names are gathered before the
 * first removal, so the folder does not change while it is listed. A folder that cannot be removed
 * is left for the next call.
 */
async function keepOnly(...versions: (string | undefined)[]): Promise<void> {
  const models = await (await openModelFolder()).getDirectoryHandle(MODELS, { create: true });
  const others: string[] = [];
  for await (const name of models.keys()) if (!versions.includes(name)) others.push(name);
  await Promise.allSettled(others.map((name) => models.removeEntry(name, { recursive: true })));
}

/** The files of the model on this device. */
export class ModelStore {
  /**
   * Only a folder that cannot be opened throws. A missing, oversized, unparseable or no longer
   * valid pointer means that nothing is installed.
   */
  async installed(): Promise<ModelManifest | null> {
    const folder = await openModelFolder();
    try {
      const file = await (await folder.getFileHandle(POINTER)).getFile();
      if (file.size > MAX_POINTER) return null;
      const pointer: unknown = JSON.parse(await file.text());
      if (!isRecord(pointer) || pointer.schema !== 1) return null;
      // Checked again on each read, because its version and paths become names of folders and
      // files.
      return validateModelManifest(pointer.manifest);
    } catch {
      return null;
    }
  }

  /** How much of this version is here, whether or not it is complete. */
  async presentBytes({ version, files }: ModelManifest): Promise<number> {
    // A longer file counts only up to its expected size, and a missing one rejects and adds 0.
    // With files of 100 and 50 bytes, of which 60 bytes of the first are here, the result is 60.
    const sizes = files.map(async ({ path, bytes }) => {
      const folder = await openVersion(version, { create: false });
      const handle = await findModelFile(folder, path, { create: false });
      return Math.min((await handle.getFile()).size, bytes);
    });
    const found = await Promise.allSettled(sizes);
    return found.reduce((sum, size) => sum + (size.status === 'fulfilled' ? size.value : 0), 0);
  }

  async install(
    manifest: ModelManifest,
    signal: AbortSignal,
    onProgress: (progress: InstallProgress) => void,
  ): Promise<void> {
    const { version, totalBytes, files } = manifest;
    // Nobody goes on with half of a version that the server no longer has, or could free its space.
    await keepOnly(version, (await this.installed())?.version);
    let downloadedBytes = await this.presentBytes(manifest);
    const report = (currentFile: string | null, verifying: boolean) =>
      onProgress({ downloadedBytes, currentFile, verifying });
    // Only the rest needs room: what an earlier attempt left behind is already part of the usage.
    if (!(await hasRoomFor(totalBytes - downloadedBytes))) throw storageIsFull();
    const folder = await openVersion(version, { create: true });
    report(null, false);
    for (const entry of files) {
      if (signal.aborted) throw downloadCancelled();
      // Asks for this one file alone. When it is here in full there is nothing to load, so the
      // report says verifying.
      const present = await this.presentBytes({ ...manifest, files: [entry] });
      report(entry.path, present === entry.bytes);
      await downloadModelFile(folder, entry, signal, (count) => {
        downloadedBytes += count;
        report(entry.path, false);
      });
    }
    // Sets the exact total, whatever the counts of the single files added up to.
    downloadedBytes = totalBytes;
    report(null, true);
    await this.verify(manifest, (path) => report(path, true), signal);
    // The order matters: the old version goes only after the pointer has left it. The other way
    // round, a stop in between would leave a pointer to files that are gone.
    await writePointer(manifest);
    await keepOnly(version);
  }

  async verify(
    { version, files }: ModelManifest,
    onFile?: (path: string) => void,
    signal?: AbortSignal,
  ): Promise<void> {
    // Makes a handler for `catch`: NotFoundError becomes MODEL_MISSING with the given message, and
    // other errors pass through unchanged.
    const missing = (message: string) => (error: unknown) => {
      throw isMissing(error) ? new LocalAiError(message, 'MODEL_MISSING') : error;
    };
    const folder = await openVersion(version, { create: false }).catch(
      missing(text('The Osmire AI model is not installed.')),
    );
    for (const { path, bytes, sha256 } of files) {
      onFile?.(path);
      const handle = await findModelFile(folder, path, { create: false }).catch(
        missing(text('A Osmire AI model file is missing.')),
      );
      const file = await openModelFile(handle);
      try {
        // The size is compared first, so a file that was cut short is refused without reading
        // gigabytes.
        if (file.getSize() !== bytes || (await digestModelFile(file, signal)) !== sha256) {
          const message = text('The Osmire AI model failed its integrity check.');
          throw new LocalAiError(message, 'MODEL_CORRUPT');
        }
      } finally {
        // The file is open to nobody else until it is closed, so it must be closed after a failure
        // or an abort too.
        file.close();
      }
    }
  }

  /** Null for everything that is no part of the installed version. */
  async file(path: string): Promise<File | null> {
    try {
      const manifest = await this.installed();
      if (!manifest?.files.some((entry) => entry.path === path)) return null;
      const folder = await openVersion(manifest.version, { create: false });
      return await (await findModelFile(folder, path, { create: false })).getFile();
    } catch {
      // Storage that cannot be opened ends here as well, so callers see null and no error.
      return null;
    }
  }

  /** Fails while another tab writes to the model: its space would not be free. */
  async delete(): Promise<void> {
    const folder = await openModelFolder();
    // The versions go first. If that fails, the pointer stays. What is already missing counts as
    // deleted, so a second call succeeds.
    for (const name of [MODELS, POINTER]) {
      await folder.removeEntry(name, { recursive: true }).catch((error: unknown) => {
        if (!isMissing(error)) throw modelBusy();
      });
    }
  }
}
