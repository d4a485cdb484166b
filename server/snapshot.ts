import { appendFileSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { World, WorldSnapshot } from './world.ts';

const SAVE_DELAY = 200;
const NEW_LINE = 10;

function readIfThere(file: string): Buffer {
  try {
    return readFileSync(file);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
    return Buffer.alloc(0);
  }
}

/**
 * Keeps a world in a file: the whole world in the first line, then a line for each batch of changes, so that
 * saving costs as much as was changed. A crash leaves at most a last line without its end, which does not count.
 */
export function keepWorld(world: World, file: string): void {
  const kept = readIfThere(file);
  for (let start = 0, end = kept.indexOf(NEW_LINE); end >= 0; ) {
    world.load(JSON.parse(kept.toString('utf8', start, end)) as WorldSnapshot);
    start = end + 1;
    end = kept.indexOf(NEW_LINE, start);
  }
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(`${file}.new`, `${JSON.stringify(world.snapshot())}\n`);
  renameSync(`${file}.new`, file);

  let timer: NodeJS.Timeout | undefined;
  let changes = new Map<string, Set<string>>();
  const save = () => {
    clearTimeout(timer);
    timer = undefined;
    appendFileSync(file, `${JSON.stringify(world.snapshot(changes))}\n`);
    changes = new Map();
  };
  world.onChange = (table, key) => {
    const keys = changes.get(table) ?? new Set();
    changes.set(table, keys);
    if (key !== undefined) keys.add(key);
    timer ??= setTimeout(save, SAVE_DELAY);
  };
  process.on('exit', () => {
    if (timer !== undefined) save();
  });
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => process.exit(0));
}
