import { Faults } from './faults.ts';
import { type FileStore, MemoryFiles } from './fileStore.ts';
import { SocketHub } from './hub.ts';
import { Table, type TableKey, type TableSnapshot } from './tables.ts';

/**
 * Everything that one server knows. `npm start` has a single world, kept in a file; each test works in a
 * world of its own, so that tests running side by side share neither accounts nor faults.
 */
export class World {
  readonly faults = new Faults();
  readonly hub = new SocketHub(this.faults);
  files: FileStore = new MemoryFiles();
  /** Where the model lies that devices may download. */
  modelFolder: string | null = null;
  sessionCookie = 'osmire_session';
  /** Added to the real time; tests move it. */
  clockOffset = 0;
  /** The table's name and the key of the row. */
  onChange: (table: string, key?: string) => void = () => undefined;
  private readonly tables = new Map<string, Table<unknown>>();

  constructor(
    readonly name: string,
    readonly log: (line: string) => void,
  ) {}

  now(): number {
    return Date.now() + this.clockOffset;
  }

  isoNow(): string {
    return new Date(this.now()).toISOString();
  }

  table<Row>(key: TableKey<Row>): Table<Row> {
    let table = this.tables.get(key.name);
    if (table === undefined) {
      table = new Table<unknown>((row) => this.onChange(key.name, row));
      this.tables.set(key.name, table);
    }
    return table as Table<Row>;
  }

  /** The named rows of each table, or the whole world. */
  snapshot(changes?: ReadonlyMap<string, Iterable<string>>): WorldSnapshot {
    const names = changes?.keys() ?? this.tables.keys();
    return {
      tables: Object.fromEntries(
        Array.from(names, (name) => [name, this.table({ name }).snapshot(changes?.get(name))]),
      ),
    };
  }

  load(snapshot: WorldSnapshot): void {
    for (const [name, rows] of Object.entries(snapshot.tables)) this.table({ name }).load(rows);
  }
}

export interface WorldSnapshot {
  tables: Record<string, TableSnapshot>;
}
