/*
 * Exercises tables through a world: lookups by index must follow sets and deletes, and a chain of
 * partial snapshots, loaded in order, must rebuild the same rows and numbering.
 */
import { expect, test } from 'vitest';
import { defineTable, type Index } from './tables';
import { World, type WorldSnapshot } from './world';

interface Pet {
  id: number;
  owners: number[];
  name: string;
}
const pets = defineTable<Pet>('pets');
/**
 * Kept as one constant because a table stores its indexes under the function itself; a new arrow
 * for each call would build a new index each time.
 */
const byOwner: Index<Pet> = (pet) => pet.owners;

const newWorld = () => new World('test', () => undefined);
const namesOf = (world: World, owner: number) =>
  world
    .table(pets)
    .where(byOwner, owner)
    .map((pet) => pet.name);

test('a lookup follows every change, also while its rows are being deleted', () => {
  const world = newWorld();
  const table = world.table(pets);
  table.set(1, { id: 1, owners: [7, 8], name: 'Ada' });
  expect(namesOf(world, 7)).toEqual(['Ada']);
  for (const id of [2, 3]) table.set(id, { id, owners: [7], name: `pet ${id}` });
  // A replaced row keeps its place in the group, hence Bo before pet 3 below.
  table.set(2, { id: 2, owners: [7], name: 'Bo' });
  expect(namesOf(world, 7)).toEqual(['Ada', 'Bo', 'pet 3']);
  // The loop walks the index's own array. Each delete puts a new array in its place, so no row is
  // skipped.
  for (const pet of table.where(byOwner, 7)) table.delete(pet.id);
  expect([namesOf(world, 7), namesOf(world, 8)]).toEqual([[], []]);
});

test('batches of changes make the same world again', () => {
  const world = newWorld();
  const kept: WorldSnapshot[] = [world.snapshot()];
  const changes = new Map<string, Set<string>>();
  world.onChange = (name, key) => {
    const keys = changes.get(name) ?? new Set();
    // Without a key only the numbering moved; the table is still entered, with no rows, so that
    // its lastId gets into the batch.
    changes.set(name, key === undefined ? keys : keys.add(key));
  };
  const keep = () => {
    // The JSON round trip detaches the batch from the live rows, as storing it would.
    kept.push(JSON.parse(JSON.stringify(world.snapshot(changes))));
    changes.clear();
  };
  const table = world.table(pets);
  for (const name of ['Ada', 'Bo', 'Cy']) {
    const id = table.nextId();
    table.set(id, { id, owners: [7], name });
  }
  keep();
  table.set(1, { id: 1, owners: [7], name: 'Ida' });
  table.deleteWhere((pet) => pet.name === 'Bo');
  // Uses up 4 without a row, so the restored table must go on with 5.
  table.nextId();
  keep();

  const restored = newWorld();
  for (const batch of kept) restored.load(batch);
  expect(restored.snapshot()).toEqual(world.snapshot());
  expect(namesOf(restored, 7)).toEqual(['Ida', 'Cy']);
  expect(restored.table(pets).nextId()).toBe(5);
});
