import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { World, WorldSnapshot } from './world.ts';

const SAVE_DELAY = 200;

/** Keeps a world in a file, written whole and then renamed, so that a crash leaves the last good one. */
export function keepWorld(world: World, file: string): void {
  try {
    world.load(JSON.parse(readFileSync(file, 'utf8')) as WorldSnapshot);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
  let timer: NodeJS.Timeout | undefined;
  const save = () => {
    clearTimeout(timer);
    timer = undefined;
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(`${file}.new`, JSON.stringify(world));
    renameSync(`${file}.new`, file);
  };
  world.onChange = () => {
    timer ??= setTimeout(save, SAVE_DELAY);
  };
  process.on('exit', () => {
    if (timer !== undefined) save();
  });
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => process.exit(0));
}
