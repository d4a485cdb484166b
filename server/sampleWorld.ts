import { cpSync, existsSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { movePets } from './areas/accounts/preferences.ts';
import { moveDueDates } from './areas/boards/store.ts';
import { postponeReminders } from './areas/reminders/reminders.ts';
import { publishStoriesAnew } from './areas/stories/stories.ts';
import { copyFiles } from './files.ts';
import { DiskFiles } from './snapshot.ts';
import { defineTable } from './tables.ts';
import type { World } from './world.ts';

/**
 * Nobody is signed in to a world that has just been copied, and each copy invents its own secrets. The one-time keys
 * belong to devices that are gone.
 */
const leftOut = [
  'sessions',
  'secrets',
  'roomSecrets',
  'tickets',
  'emailCodes',
  'attempts',
  'oneTimePrekeys',
];

/** The calendar day on which the sample was made. */
const dayTable = defineTable<number>('sampleDay');

function dayOf(time: number): number {
  const date = new Date(time);
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000;
}

/** Writes a world into a folder from which `copySampleWorld` takes it. */
export async function writeSampleWorld(world: World, folder: string): Promise<void> {
  await copyFiles(world, new DiskFiles(join(folder, 'files')));
  world.table(dayTable).set('made', dayOf(world.now()));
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
  const today = dayOf(world.now());
  const passed = today - (world.table(dayTable).get('made') ?? today);
  moveDueDates(world, passed);
  movePets(world, passed);
}
