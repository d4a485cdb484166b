import { apiPost } from '@/api/client';
import type { Fault } from '../../server/faults';

/** From here on this browser talks to a server of its own, without accounts, faults or a moved clock. */
export function enterFreshWorld(): void {
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store has no synchronous form
  document.cookie = `osmire_world=${crypto.randomUUID()}; path=/`;
}

interface ControlRequest {
  clear?: boolean;
  fault?: Fault;
  /** Names of fields to remove from everything that the server sends. */
  strip?: string[];
  dropSockets?: boolean;
  /** Milliseconds by which the server's clock jumps. */
  moveClock?: number;
  /** Signs this browser in as the account with this id. */
  actAs?: number;
}

export function controlServer(request: ControlRequest): Promise<{ now: number }> {
  return apiPost('/api/_control', request);
}
