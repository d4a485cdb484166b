import { appendFileSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { FileStore } from './fileStore.ts';
import type { World, WorldSnapshot } from './world.ts';

const SAVE_DELAY = 200;
const NEW_LINE = 10;
/** Of the changes after the first line: they would make the next start slow. */
const LONGEST_TAIL = 64 * 1024 * 1024;

function readIfThere(file: string): Buffer {
  try {
    return readFileSync(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    return Buffer.alloc(0);
  }
}

export class DiskFiles implements FileStore {
  constructor(private readonly folder: string) {
    mkdirSync(folder, { recursive: true });
  }

  async write(id: string, bytes: Uint8Array): Promise<void> {
    await writeFile(join(this.folder, id), bytes);
  }

  async read(id: string): Promise<Uint8Array<ArrayBuffer>> {
    return new Uint8Array(await readFile(join(this.folder, id)));
  }

  async remove(id: string): Promise<void> {
    await rm(join(this.folder, id), { force: true });
  }
}

/**
 * Keeps a world in a folder, until the returned function is called. `world.jsonl` holds the whole world in its
 * first line, then a line for each batch of changes, so that saving costs as much as was changed. A crash leaves
 * at most a last line without its end, which does not count.
 */
export function keepWorld(world: World, folder: string): () => void {
  const file = join(folder, 'world.jsonl');
  const kept = readIfThere(file);
  for (let start = 0, end = kept.indexOf(NEW_LINE); end >= 0; ) {
    try {
      world.load(JSON.parse(kept.toString('utf8', start, end)) as WorldSnapshot);
    } catch (cause) {
      throw new Error(`${file} is damaged. Move it away to start anew.`, { cause });
    }
    start = end + 1;
    end = kept.indexOf(NEW_LINE, start);
  }
  world.files = new DiskFiles(join(folder, 'files'));
  let tail = 0;
  const saveWhole = () => {
    writeFileSync(`${file}.new`, `${JSON.stringify(world.snapshot())}\n`);
    renameSync(`${file}.new`, file);
    tail = 0;
  };
  saveWhole();

  let timer: NodeJS.Timeout | undefined;
  let changes = new Map<string, Set<string>>();
  const save = () => {
    if (timer === undefined) return;
    clearTimeout(timer);
    timer = undefined;
    const line = `${JSON.stringify(world.snapshot(changes))}\n`;
    appendFileSync(file, line);
    changes = new Map();
    tail += line.length;
    if (tail > LONGEST_TAIL) saveWhole();
  };
  world.onChange = (table, key) => {
    const keys = changes.get(table) ?? new Set();
    changes.set(table, keys);
    if (key !== undefined) keys.add(key);
    timer ??= setTimeout(save, SAVE_DELAY);
  };

  // Without a listener a signal ends the process at once, and no exit event follows.
  const leave = () => process.exit();
  process.on('exit', save).on('SIGINT', leave).on('SIGTERM', leave);
  return () => {
    save();
    // What ends with the last connections comes later.
    world.onChange = () => undefined;
    process.off('exit', save).off('SIGINT', leave).off('SIGTERM', leave);
  };
}
