/*
 * Supplies the ICE servers for a peer connection: it asks the server, reduces the answer to usable
 * entries and keeps the result in module state for later calls. When asking fails, an unexpired
 * list stays in use, and otherwise the public STUN servers stand in.
 */
import { publicStunServers } from '@/lib/buildSettings';
import { isRecord } from '@/lib/isRecord';

const PATIENCE = 2500;
/** A call that begins now still needs its credentials in a minute. */
const MARGIN = 60_000;
/**
 * Applies when the server names no expiry; less MARGIN, such a list is reused for 240 s.
 */
const SHELF_LIFE = 300_000;
/**
 * No longer than MARGIN, so a fallback is never reused without asking again first.
 */
const FALLBACK_SHELF_LIFE = 60_000;

interface KnownServers {
  servers: RTCIceServer[];
  expiresAt: number;
}

let known: KnownServers | null = null;

const startsWith = (urls: unknown[], pattern: RegExp) =>
  urls.filter((url): url is string => typeof url === 'string' && pattern.test(url));

function sanitizeEntry(entry: unknown): RTCIceServer[] {
  if (!isRecord(entry)) return [];
  const { urls, username, credential } = entry;
  const list = typeof urls === 'string' ? [urls] : urls;
  if (!Array.isArray(list)) return [];
  const stun = startsWith(list, /^stuns?:/);
  const turn = startsWith(list, /^turns?:/);
  const servers: RTCIceServer[] = stun.length > 0 ? [{ urls: stun }] : [];
  const mayRelay = typeof username === 'string' && typeof credential === 'string';
  // Empty strings count as missing. A TURN entry without both values is dropped, while STUN
  // addresses from the same entry stay.
  if (turn.length > 0 && mayRelay && username && credential) {
    servers.push({ urls: turn, username, credential });
  }
  return servers;
}

/** What a browser would refuse in this list would refuse the whole call. */
export function sanitizeIceServers(value: unknown): RTCIceServer[] {
  return Array.isArray(value) ? value.flatMap(sanitizeEntry) : [];
}

const fallback = (): RTCIceServer[] => [{ urls: publicStunServers }];

async function askServer(): Promise<KnownServers> {
  const response = await fetch('/api/p2p/ice', {
    credentials: 'include',
    headers: { Accept: 'application/json' },
    signal: AbortSignal.timeout(PATIENCE),
  });
  if (!response.ok) throw new Error(`ICE servers: ${response.status}`);
  // A body that is not JSON, or is null, throws here and is handled like a failed request.
  const { iceServers, expiresAt }: Record<string, unknown> = await response.json();
  const servers = sanitizeIceServers(iceServers);
  return {
    servers: servers.length > 0 ? servers : fallback(),
    expiresAt: typeof expiresAt === 'number' ? expiresAt : Date.now() + SHELF_LIFE,
  };
}

/** The servers by which two devices find a way to each other. Never fails and never takes long. */
export async function fetchIceServers(): Promise<RTCIceServer[]> {
  if (known !== null && Date.now() < known.expiresAt - MARGIN) return known.servers;
  try {
    known = await askServer();
  } catch {
    // A failed request leaves the old list untouched, and it may serve until its real expiry,
    // without the margin.
    if (known === null || Date.now() >= known.expiresAt) {
      known = { servers: fallback(), expiresAt: Date.now() + FALLBACK_SHELF_LIFE };
    }
  }
  return known.servers;
}
