/** Runs the tasks of one key one after the other, in the order in which they came. A failure stops none. */
export class TaskChains<Key> {
  private readonly tails = new Map<Key, Promise<void>>();

  run<T>(key: Key, task: () => Promise<T>): Promise<T> {
    const result = this.settled(key).then(task);
    const tail = result.then(
      () => undefined,
      () => undefined,
    );
    this.tails.set(key, tail);
    void tail.then(() => {
      if (this.tails.get(key) === tail) this.tails.delete(key);
    });
    return result;
  }

  /** When everything that has come so far is over. */
  settled(key: Key): Promise<void> {
    return this.tails.get(key) ?? Promise.resolve();
  }
}
