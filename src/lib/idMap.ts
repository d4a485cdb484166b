/*
 * Handles sets of ids that are never changed in place: adding or removing gives a new object, or
 * the same one if nothing changes.
 */
import { isPositiveId } from './ids';

/** A set of conversation ids in the form that is stored as JSON. */
export type IdMap = Readonly<Record<number, true>>;

export function toIdMap(ids: readonly unknown[]): IdMap {
  return Object.fromEntries(ids.filter(isPositiveId).map((id) => [id, true as const]));
}

export function withId(map: IdMap, id: number): IdMap {
  return map[id] ? map : { ...map, [id]: true };
}

export function withoutId(map: IdMap, id: number): IdMap {
  if (!map[id]) return map;
  const { [id]: _removed, ...rest } = map;
  return rest;
}

export function sameIds(a: IdMap, b: IdMap): boolean {
  const ids = Object.keys(b);
  // With equal counts, looking one way is enough.
  return ids.length === Object.keys(a).length && ids.every((id) => a[Number(id)] === true);
}
