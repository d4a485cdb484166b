import { CodedError } from '@/lib/codedError';

/** The objects by which the Android shell offers its services to the page. No browser has any of them. */
const bridgeNames = ['OsmireNativePush', 'OsmireNativeMedia', 'OsmireNativeCall'] as const;

type BridgeName = (typeof bridgeNames)[number];

interface BridgeObject {
  postMessage: (message: string) => void;
  onmessage: ((event: { data: string }) => void) | null;
}

export class ShellBridgeError extends CodedError<'MISSING' | 'TIMED_OUT' | 'REFUSED'> {
  override readonly name = 'ShellBridgeError';
}

interface PendingRequest {
  resolve: (result: unknown) => void;
  reject: (reason: unknown) => void;
  timer: ReturnType<typeof setTimeout>;
}

interface Reply {
  id: string;
  result?: unknown;
  error?: string;
}

export function isInAndroidShell(): boolean {
  return bridgeNames.some((name) => name in globalThis);
}

/** Requests to one of the shell's services, answered in any order. */
export class ShellBridge {
  private lastId = 0;
  private readonly pending = new Map<string, PendingRequest>();

  constructor(
    private readonly name: BridgeName,
    /** In English for people. */
    private readonly wording: { missing: string; timedOut: string },
    private readonly patience = 60_000,
  ) {}

  isAvailable(): boolean {
    return this.name in globalThis;
  }

  async request<Result>(action: string, fields: Record<string, unknown> = {}): Promise<Result> {
    const bridge = (globalThis as Partial<Record<BridgeName, BridgeObject>>)[this.name];
    if (bridge === undefined) throw new ShellBridgeError(this.wording.missing, 'MISSING');
    bridge.onmessage = ({ data }) => this.settle(data);
    this.lastId += 1;
    const id = String(this.lastId);
    return new Promise<unknown>((resolve, reject) => {
      const timer = setTimeout(() => {
        this.pending.delete(id);
        reject(new ShellBridgeError(this.wording.timedOut, 'TIMED_OUT'));
      }, this.patience);
      this.pending.set(id, { resolve, reject, timer });
      try {
        bridge.postMessage(JSON.stringify({ ...fields, id, action }));
      } catch (error) {
        clearTimeout(timer);
        this.pending.delete(id);
        reject(error);
      }
    }) as Promise<Result>;
  }

  private settle(message: string): void {
    let reply: Reply | null;
    try {
      reply = JSON.parse(message);
    } catch {
      return;
    }
    const request = reply === null ? undefined : this.pending.get(reply.id);
    if (reply === null || request === undefined) return;
    clearTimeout(request.timer);
    this.pending.delete(reply.id);
    if (reply.error === undefined) request.resolve(reply.result);
    else request.reject(new ShellBridgeError(reply.error, 'REFUSED'));
  }
}
