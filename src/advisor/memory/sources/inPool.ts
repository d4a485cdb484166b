/** Works through a list in its order, so many at a time; each one that is done makes room for the next. */
export async function inPool<T>(
  size: number,
  list: readonly T[],
  work: (item: T, place: number) => Promise<void>,
): Promise<void> {
  const waiting = list.entries();
  const worker = async () => {
    for (const [place, item] of waiting) await work(item, place);
  };
  await Promise.all(Array.from({ length: Math.min(size, list.length) }, worker));
}
