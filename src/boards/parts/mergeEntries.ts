import { hashKey } from '@tanstack/react-query';
import { isRecord } from '@/lib/isRecord';

const keyOf = (entry: unknown) => (isRecord(entry) ? entry.id : entry);

/** The list as two people have changed it: what either of them added, changed or took out, counts. */
export function mergeEntries<Entry>(
  before: readonly Entry[],
  mine: readonly Entry[],
  theirs: readonly Entry[],
): Entry[] {
  const find = (list: readonly Entry[], entry: Entry) =>
    list.find((other) => keyOf(other) === keyOf(entry));
  const kept = theirs.flatMap((entry) => {
    const [old, own] = [find(before, entry), find(mine, entry)];
    if (old === undefined) return [own ?? entry];
    if (own === undefined) return [];
    return [hashKey([own]) === hashKey([old]) ? entry : own];
  });
  const added = mine.filter((entry) => !find(before, entry) && !find(theirs, entry));
  return [...kept, ...added];
}
