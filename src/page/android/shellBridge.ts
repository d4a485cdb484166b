/*
 * Sends JSON messages to an object that the Android shell puts on the global scope, and turns the
 * replies into promises. A request gets a number as its id and waits in a map until a reply, a
 * failure to post, an abort or the time-out takes it out. Whichever comes first settles it and
 * releases its timer and listener; what comes later finds no entry.
 */
import { CodedError } from '@/lib/codedError';

/** The objects by which the Android shell offers its services to the page. No browser has any of them. */
const bridgeNames = ['OsmireNativePush', 'OsmireNativeMedia', 'OsmireNativeCall'] as const;

type BridgeName = (typeof bridgeNames)[number];

interface BridgeObject {
  postMessage: (message: string) => void;
  onmessage: ((event: { data: string }) => void) | null;
}

/**
 * MISSING comes before anything is sent, TIMED_OUT from the timer, REFUSED from an error in a
 * reply. An abort rejects with the signal's own reason instead.
 */
export class ShellBridgeError extends CodedError<'MISSING' | 'TIMED_OUT' | 'REFUSED'> {
  override readonly name = 'ShellBridgeError';
}

interface PendingRequest {
  resolve: (result: unknown) => void;
  reject: (reason: unknown) => void;
  onProgress: ((percent: number) => void) | undefined;
  /** Takes back what the request holds on to. */
  release: () => void;
}

export interface RequestOptions {
  /** A request that has one is called off in the shell as well, by this and by its time-out. */
  signal?: AbortSignal;
  /** From 0 to 100. */
  onProgress?: (percent: number) => void;
}

interface Reply {
  id: string;
  result?: unknown;
  error?: string;
  progress?: number;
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

  async request<Result>(
    action: string,
    fields: Record<string, unknown> = {},
    { signal, onProgress }: RequestOptions = {},
  ): Promise<Result> {
    const bridge = (globalThis as Partial<Record<BridgeName, BridgeObject>>)[this.name];
    if (bridge === undefined) throw new ShellBridgeError(this.wording.missing, 'MISSING');
    // A signal that is already aborted fires no event, so the listener below would not hear of it.
    signal?.throwIfAborted();
    bridge.onmessage = ({ data }) => this.settle(data);
    const id = this.nextId();
    return new Promise<unknown>((resolve, reject) => {
      const giveUp = (reason: unknown) => {
        this.take(id);
        reject(reason);
        // Without a signal the shell is not told, and a late reply is dropped for want of an
        // entry.
        if (signal) this.callOff(bridge, id);
      };
      const abort = () => giveUp(signal?.reason);
      const timer = setTimeout(
        () => giveUp(new ShellBridgeError(this.wording.timedOut, 'TIMED_OUT')),
        this.patience,
      );
      signal?.addEventListener('abort', abort);
      const release = () => {
        clearTimeout(timer);
        signal?.removeEventListener('abort', abort);
      };
      this.pending.set(id, { resolve, reject, onProgress, release });
      try {
        // The fields come first, so that none of them can replace the id or the action.
        bridge.postMessage(JSON.stringify({ ...fields, id, action }));
      } catch (error) {
        this.take(id);
        reject(error);
      }
    }) as Promise<Result>;
  }

  private nextId(): string {
    this.lastId += 1;
    return String(this.lastId);
  }

  private callOff(bridge: BridgeObject, exportId: string): void {
    try {
      // If request 1 is aborted, this sends id 2 with exportId 1. Id 2 is not entered in the map,
      // so a reply to it is ignored.
      bridge.postMessage(JSON.stringify({ id: this.nextId(), action: 'cancel', exportId }));
    } catch {
      // Nobody waits for what it would still do.
    }
  }

  private take(id: string): PendingRequest | undefined {
    const request = this.pending.get(id);
    request?.release();
    this.pending.delete(id);
    return request;
  }

  private settle(message: string): void {
    let reply: Reply | null;
    try {
      reply = JSON.parse(message);
    } catch {
      return;
    }
    // The text null is valid JSON, and reading a property of it would throw.
    if (reply === null) return;
    // Progress leaves the request pending and does not restart its timer.
    if (reply.progress !== undefined) {
      this.pending.get(reply.id)?.onProgress?.(reply.progress);
      return;
    }
    const request = this.take(reply.id);
    if (reply.error === undefined) request?.resolve(reply.result);
    else request?.reject(new ShellBridgeError(reply.error, 'REFUSED'));
  }
}
