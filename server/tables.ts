/** Rows must survive JSON: bytes are kept as Base64 text, times as numbers or ISO texts. */
export interface TableKey<Row> {
  readonly name: string;
  readonly row?: Row;
}

export function defineTable<Row>(name: string): TableKey<Row> {
  return { name };
}

type IndexValue = string | number;

/** What rows are looked up by, besides their key. The values of a row must stay the same for its life. */
export type Index<Row> = (row: Row) => IndexValue | readonly IndexValue[];

type Groups<Row> = Map<IndexValue, Row[]>;

function valuesOf<Row>(index: Index<Row>, row: Row): readonly IndexValue[] {
  const found = index(row);
  return typeof found === 'object' ? found : [found];
}

function addToGroups<Row>(groups: Groups<Row>, index: Index<Row>, row: Row): void {
  for (const value of valuesOf(index, row)) {
    const group = groups.get(value);
    if (group === undefined) groups.set(value, [row]);
    else group.push(row);
  }
}

export class Table<Row> {
  private lastId = 0;
  private readonly rows = new Map<string, Row>();
  private readonly indexes = new Map<Index<Row>, Groups<Row>>();

  /** `changed` gets the key of the row, or nothing when only the numbering moved. */
  constructor(private readonly changed: (key?: string) => void) {}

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
    const old = this.rows.get(String(key));
    this.rows.set(String(key), row);
    if (old !== row) {
      for (const [index, groups] of this.indexes) {
        if (old === undefined) addToGroups(groups, index, row);
        else this.replaceInGroups(groups, index, old, row);
      }
    }
    this.changed(String(key));
    return row;
  }

  delete(key: string | number): boolean {
    const row = this.rows.get(String(key));
    if (row === undefined) return false;
    this.rows.delete(String(key));
    for (const [index, groups] of this.indexes) this.replaceInGroups(groups, index, row);
    this.changed(String(key));
    return true;
  }

  get size(): number {
    return this.rows.size;
  }

  all(): Row[] {
    return [...this.rows.values()];
  }

  /** The rows for which the index gives this value, oldest first, without a look at any other row. */
  where(index: Index<Row>, value: IndexValue): readonly Row[] {
    let groups = this.indexes.get(index);
    if (groups === undefined) {
      groups = new Map();
      for (const row of this.rows.values()) addToGroups(groups, index, row);
      this.indexes.set(index, groups);
    }
    return groups.get(value) ?? [];
  }

  /** Looks at every row, as `filter` does: `where` is for what happens often. */
  find(test: (row: Row) => boolean): Row | undefined {
    for (const row of this.rows.values()) if (test(row)) return row;
    return undefined;
  }

  filter(test: (row: Row) => boolean): Row[] {
    return this.all().filter(test);
  }

  deleteWhere(test: (row: Row) => boolean): void {
    for (const [key, row] of this.rows) {
      if (!test(row)) continue;
      this.rows.delete(key);
      this.changed(key);
    }
    this.indexes.clear();
  }

  /** The named rows, or all of them. A row that is gone is null. */
  snapshot(keys: Iterable<string> = this.rows.keys()): TableSnapshot {
    return {
      lastId: this.lastId,
      rows: Array.from(keys, (key) => [key, this.rows.get(key) ?? null]),
    };
  }

  load(snapshot: TableSnapshot): void {
    this.lastId = snapshot.lastId;
    for (const [key, row] of snapshot.rows) {
      if (row === null) this.rows.delete(key);
      else this.rows.set(key, row as Row);
    }
    this.indexes.clear();
  }

  /** Makes new groups instead of changing them: a caller may be walking through one and deleting rows. */
  private replaceInGroups(groups: Groups<Row>, index: Index<Row>, old: Row, row?: Row): void {
    for (const value of valuesOf(index, old)) {
      const group = groups.get(value) ?? [];
      const place = group.indexOf(old);
      const rest = row === undefined ? group.toSpliced(place, 1) : group.with(place, row);
      if (rest.length > 0) groups.set(value, rest);
      else groups.delete(value);
    }
  }
}

export interface TableSnapshot {
  lastId: number;
  rows: [string, unknown][];
}
