import { Faults } from './faults.ts';
import { SocketHub } from './hub.ts';
import { Table, type TableKey, type TableSnapshot } from './tables.ts';

/**
 * Everything that one server knows. `npm start` has a single world, kept in a file; each test works in a
 * world of its own, so that tests running side by side share neither accounts nor faults.
 */
export class World {
  readonly faults = new Faults();
  readonly hub: SocketHub;
  /** Added to the real time; tests move it. */
  clockOffset = 0;
  onChange: () => void = () => undefined;
  private readonly tables = new Map<string, Table<unknown>>();

  constructor(
    readonly name: string,
    readonly log: (line: string) => void,
  ) {
    this.hub = new SocketHub(this);
  }

  now(): number {
    return Date.now() + this.clockOffset;
  }

  isoNow(): string {
    return new Date(this.now()).toISOString();
  }

  table<Row>(key: TableKey<Row>): Table<Row> {
    let table = this.tables.get(key.name);
    if (table === undefined) {
      table = new Table<unknown>(() => this.onChange());
      this.tables.set(key.name, table);
    }
    return table as Table<Row>;
  }

  toJSON(): WorldSnapshot {
    return { tables: Object.fromEntries([...this.tables].map(([name, t]) => [name, t.toJSON()])) };
  }

  load(snapshot: WorldSnapshot): void {
    for (const [name, rows] of Object.entries(snapshot.tables)) this.table({ name }).load(rows);
  }
}

export interface WorldSnapshot {
  tables: Record<string, TableSnapshot>;
}
