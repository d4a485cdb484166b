export const CONTROL_PATH = '/api/_control';

export interface Fault {
  /** A request whose path begins with this text, `socket:` and the name of an event, or `websocket`. */
  path: string;
  /** `path` is a whole route, as `record` lists it. */
  isRoute?: boolean;
  /** That of an event from a client is EVENT. */
  method?: string;
  /** How many matching requests it strikes. */
  times: number;
  /**
   * delay: `ms` before the work starts. refuse: answered with `status` (and `code`, `error`), nothing is done.
   * lose-answer: carried out, then the connection breaks; an event from a client is handled, one to a
   * client is dropped.
   */
  kind: 'delay' | 'refuse' | 'lose-answer';
  ms?: number;
  status?: number;
  code?: string;
  /** The text of the refusal. */
  error?: string;
  /** How many matching requests pass unharmed first. */
  skip?: number;
}

/** The same for every conversation, message or board: an asterisk stands for each id. */
const routeOf = (path: string) => path.replace(/\/(\d+|[\da-f-]{32,36})(?=\/|$)/g, '/*');

/** What goes wrong on purpose. Only tests can add anything here. */
export class Faults {
  private active: Fault[] = [];
  private readonly stripped = new Set<string>();
  private asked: Set<string> | null = null;

  /** From here on, notes what clients ask for. Gives what they have asked for since the last time, each once. */
  record(): string[] {
    const before = [...(this.asked ?? [])];
    this.asked = new Set();
    return before;
  }

  /** Whether something has not struck as often as it was meant to. */
  get areWaiting(): boolean {
    return this.active.length > 0;
  }

  add(fault: Fault): void {
    this.active.push({ ...fault });
  }

  clear(): void {
    this.active = [];
    this.stripped.clear();
  }

  /** Fields of these names are removed from everything that the server sends. */
  strip(fields: readonly string[]): void {
    this.stripped.clear();
    for (const field of fields) this.stripped.add(field);
  }

  take(path: string, method?: string): Fault | undefined {
    // A test must always be able to end what it began.
    if (path.startsWith(CONTROL_PATH)) return undefined;
    const route = routeOf(path);
    if (method !== undefined) this.asked?.add(`${method} ${route}`);
    for (const fault of this.active) {
      if (fault.isRoute ? route !== fault.path : !path.startsWith(fault.path)) continue;
      if (fault.method !== undefined && fault.method !== method) continue;
      if (fault.skip !== undefined && fault.skip > 0) {
        fault.skip -= 1;
        continue;
      }
      fault.times -= 1;
      if (fault.times <= 0) this.active = this.active.filter((other) => other !== fault);
      return fault;
    }
    return undefined;
  }

  withoutStripped<T>(value: T): T {
    if (this.stripped.size === 0 || value === undefined) return value;
    return JSON.parse(
      JSON.stringify(value, (key, field) => (this.stripped.has(key) ? undefined : field)),
    );
  }
}
