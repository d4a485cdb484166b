/** Works through a list, so many at a time; the next batch begins when the one before is done. */
export async function runInBatches<T>(
  list: readonly T[],
  batchSize: number,
  task: (item: T) => Promise<unknown>,
): Promise<void> {
  for (let start = 0; start < list.length; start += batchSize) {
    await Promise.all(list.slice(start, start + batchSize).map(task));
  }
}
