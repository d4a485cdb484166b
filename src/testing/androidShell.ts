export interface ShellRequest extends Record<string, unknown> {
  id: string;
  action: string;
}

/** What the shell does with a request: its result, or a promise of it. An error is answered as one. */
export type ShellAnswer = (request: ShellRequest) => unknown;

/** Stands in for one of the objects that the Android shell puts on its pages. */
class FakeShellBridge {
  readonly requests: ShellRequest[] = [];
  onmessage: ((event: { data: string }) => void) | null = null;

  constructor(private readonly answer: ShellAnswer) {}

  get actions(): string[] {
    return this.requests.map(({ action }) => action);
  }

  postMessage(message: string): void {
    const request: ShellRequest = JSON.parse(message);
    this.requests.push(request);
    void this.reply(request);
  }

  private async reply(request: ShellRequest): Promise<void> {
    let outcome: { result: unknown } | { error: string };
    try {
      outcome = { result: await this.answer(request) };
    } catch (error) {
      outcome = { error: (error as Error).message };
    }
    this.onmessage?.({ data: JSON.stringify({ id: request.id, ...outcome }) });
  }
}

type BridgeName = 'OsmireNativePush' | 'OsmireNativeMedia' | 'OsmireNativeCall';

/** From here on the page runs inside the shell, until `leaveAndroidShell`. */
export function enterAndroidShell(
  answer: ShellAnswer,
  name: BridgeName = 'OsmireNativePush',
): FakeShellBridge {
  const bridge = new FakeShellBridge(answer);
  Object.assign(globalThis, { [name]: bridge });
  return bridge;
}

export function leaveAndroidShell(): void {
  const names: BridgeName[] = ['OsmireNativePush', 'OsmireNativeMedia', 'OsmireNativeCall'];
  for (const name of names) Reflect.deleteProperty(globalThis, name);
}
