/** Rows that arrive during a write go together in the next one: a transaction costs more than its rows. */
export class SharedWrites<Row> {
  private waiting: Row[] = [];
  private next: Promise<void> | null = null;
  private last: Promise<void> = Promise.resolve();

  constructor(private readonly write: (rows: Row[]) => Promise<void>) {}

  /** Settles with the write that the row is part of. */
  add(row: Row): Promise<void> {
    this.waiting.push(row);
    if (this.next !== null) return this.next;
    const next = this.last.then(() => {
      const rows = this.waiting;
      this.waiting = [];
      this.next = null;
      return this.write(rows);
    });
    this.next = next;
    this.last = next.catch(() => undefined);
    return next;
  }

  /** Resolves when nothing that has been added until now is on its way any more. */
  settled(): Promise<void> {
    return this.last;
  }
}
