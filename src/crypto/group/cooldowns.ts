/** Things that are not done again for a while. */
export class Cooldowns {
  private static readonly limit = 256;
  private readonly startedAt = new Map<string, number>();

  constructor(private readonly length = 15_000) {}

  isResting(key: string): boolean {
    // Either way: a clock that was ahead may have been set right since.
    return Math.abs(Date.now() - (this.startedAt.get(key) ?? 0)) < this.length;
  }

  start(key: string): void {
    if (this.startedAt.size >= Cooldowns.limit) this.startedAt.clear();
    this.startedAt.set(key, Date.now());
  }

  end(key: string): void {
    this.startedAt.delete(key);
  }

  endAll(prefix = ''): void {
    for (const key of this.startedAt.keys()) if (key.startsWith(prefix)) this.startedAt.delete(key);
  }
}
