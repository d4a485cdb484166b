import { cpSync, existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { postponeReminders } from './areas/reminders/reminders.ts';
import { publishStoriesAnew } from './areas/stories/stories.ts';
import { copyFiles } from './files.ts';
import { DiskFiles } from './snapshot.ts';
import type { World } from './world.ts';

/**
 * Nobody is signed in to a world that has just been copied, and each copy invents its own secrets. The one-time keys
 * belong to devices that are gone.
 */
const leftOut = ['sessions', 'secrets', 'tickets', 'emailCodes', 'attempts', 'oneTimePrekeys'];

/** Writes a world into a folder from which `copySampleWorld` takes it. */
export async function writeSampleWorld(world: World, folder: string): Promise<void> {
  await copyFiles(world, new DiskFiles(join(folder, 'files')));
  const { tables } = world.snapshot();
  for (const name of leftOut) {
    const table = tables[name];
    if (table !== undefined) table.rows = [];
  }
  writeFileSync(join(folder, 'world.jsonl'), `${JSON.stringify({ tables })}\n`);
}

/** Gives whether it was copied: what people have done in their copy since stays. */
export function copySampleWorld(folder: string, target: string): boolean {
  if (existsSync(join(target, 'world.jsonl'))) return false;
  cpSync(folder, target, { recursive: true });
  return true;
}

/** What has a term would be over, however old the sample is. Messages keep their dates, which are sealed. */
export function startTermsAnew(world: World): void {
  publishStoriesAnew(world);
  postponeReminders(world);
}
