/** Things that are not done again for a while. */
export class Cooldowns {
  private static readonly limit = 256;
  private readonly until = new Map<string, number>();

  constructor(private readonly length = 15_000) {}

  isResting(key: string): boolean {
    return Date.now() < (this.until.get(key) ?? 0);
  }

  start(key: string): void {
    if (this.until.size >= Cooldowns.limit) this.until.clear();
    this.until.set(key, Date.now() + this.length);
  }

  end(key: string): void {
    this.until.delete(key);
  }

  endAll(prefix = ''): void {
    for (const key of this.until.keys()) if (key.startsWith(prefix)) this.until.delete(key);
  }
}
