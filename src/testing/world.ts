import { apiPost } from '@/api/client';
import type { PrekeyBundle } from '@/contract/encryption';
import type { ServerUser } from '@/contract/users';
import type { TestAccount } from '../../server/control';
import type { Fault } from '../../server/faults';

function enterWorld(name: string): void {
  // biome-ignore lint/suspicious/noDocumentCookie: the cookie store has no synchronous form
  document.cookie = `osmire_world=${name}; path=/`;
}

/** From here on this browser talks to a server of its own, without accounts, faults or a moved clock. */
export const enterFreshWorld = () => enterWorld(crypto.randomUUID());

/** The server that also answers requests without cookies. What a test changes there stays for the next one. */
export const enterCommonWorld = () => enterWorld('main');

interface ControlAnswer {
  now: number;
  user?: ServerUser;
  code?: string | null;
  token?: string;
  bundles?: PrekeyBundle[];
  /** Whether a fault has not struck as often as it was meant to. */
  areFaultsWaiting: boolean;
}

interface ControlRequest {
  clear?: boolean;
  fault?: Fault;
  /** Names of fields to remove from everything that the server sends. */
  strip?: string[];
  dropSockets?: boolean;
  /** Bots run real Python from now on, where the machine can keep it apart. */
  allowPython?: boolean;
  /** Milliseconds by which the server's clock jumps. */
  moveClock?: number;
  /** Signs this browser in as the account with this id. */
  actAs?: number;
  /** The id of an account that is gone from now on. */
  deleteAccount?: number;
  /** The answer has a socket token of the account with this id. */
  tokenFor?: number;
  /** Adds an account and signs this browser in to it; see `registerTestAccount`. */
  account?: TestAccount;
  /** Takes prekeys as so many people do who begin to write to the account `of`. */
  takeBundles?: { of: number; count: number };
  /** An e-mail address; the answer has the code that was last sent to it. */
  codeFor?: string;
}

export function controlServer(request: ControlRequest): Promise<ControlAnswer> {
  return apiPost('/api/_control', request);
}
