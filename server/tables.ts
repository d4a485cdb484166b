/** Rows must survive JSON: bytes are kept as Base64 text, times as numbers or ISO texts. */
export interface TableKey<Row> {
  readonly name: string;
  readonly row?: Row;
}

export function defineTable<Row>(name: string): TableKey<Row> {
  return { name };
}

export class Table<Row> {
  private lastId = 0;
  private readonly rows = new Map<string, Row>();

  constructor(private readonly changed: () => void) {}

  /** Numbers rise and are never given twice, also across restarts. */
  nextId(): number {
    this.lastId += 1;
    this.changed();
    return this.lastId;
  }

  get(key: string | number): Row | undefined {
    return this.rows.get(String(key));
  }

  has(key: string | number): boolean {
    return this.rows.has(String(key));
  }

  /** Also to be called after a row was changed in place, or the change is not kept. */
  set(key: string | number, row: Row): Row {
    this.rows.set(String(key), row);
    this.changed();
    return row;
  }

  delete(key: string | number): boolean {
    this.changed();
    return this.rows.delete(String(key));
  }

  get size(): number {
    return this.rows.size;
  }

  all(): Row[] {
    return [...this.rows.values()];
  }

  find(test: (row: Row) => boolean): Row | undefined {
    for (const row of this.rows.values()) if (test(row)) return row;
    return undefined;
  }

  filter(test: (row: Row) => boolean): Row[] {
    return this.all().filter(test);
  }

  deleteWhere(test: (row: Row) => boolean): void {
    for (const [key, row] of this.rows) if (test(row)) this.rows.delete(key);
    this.changed();
  }

  toJSON(): TableSnapshot {
    return { lastId: this.lastId, rows: [...this.rows] };
  }

  load(snapshot: TableSnapshot): void {
    this.lastId = snapshot.lastId;
    this.rows.clear();
    for (const [key, row] of snapshot.rows) this.rows.set(key, row as Row);
  }
}

export interface TableSnapshot {
  lastId: number;
  rows: [string, unknown][];
}
