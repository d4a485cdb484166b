const MAX_BYTES = 100_663_296;
const MAX_ENTRIES = 120;
const MAX_IDLE = 10 * 60_000;

interface CachedUrl {
  url: string;
  blob: Blob;
  bytes: number;
  /** Epoch milliseconds. */
  lastUsed: number;
}

/** The decrypted files that are held in memory, by load key; least recently used first. */
const cached = new Map<string, CachedUrl>();
let totalBytes = 0;
/** How many components show a file. Those on the screen stay. */
const pins = new Map<string, number>();

export function getCachedBlobUrl(key: string): string | undefined {
  const entry = cached.get(key);
  if (entry === undefined) return undefined;
  entry.lastUsed = Date.now();
  cached.delete(key);
  cached.set(key, entry);
  return entry.url;
}

export function dropCachedBlobUrl(key: string): void {
  const entry = cached.get(key);
  if (entry === undefined) return;
  cached.delete(key);
  totalBytes = Math.max(0, totalBytes - entry.bytes);
  URL.revokeObjectURL(entry.url);
}

export function evictBlobUrls(): void {
  const now = Date.now();
  for (const [key, { lastUsed }] of cached) {
    if (now - lastUsed <= MAX_IDLE) break;
    if (!pins.has(key)) dropCachedBlobUrl(key);
  }
  for (const key of cached.keys()) {
    if (totalBytes <= MAX_BYTES && cached.size <= MAX_ENTRIES) return;
    if (!pins.has(key)) dropCachedBlobUrl(key);
  }
}

export function putCachedBlobUrl(key: string, url: string, bytes: number, blob: Blob): void {
  dropCachedBlobUrl(key);
  cached.set(key, { url, blob, bytes, lastUsed: Date.now() });
  totalBytes += bytes;
  evictBlobUrls();
}

export function pinBlobUrl(key: string): void {
  pins.set(key, (pins.get(key) ?? 0) + 1);
}

export function unpinBlobUrl(key: string): void {
  const left = (pins.get(key) ?? 0) - 1;
  if (left > 0) pins.set(key, left);
  else pins.delete(key);
  evictBlobUrls();
}

export function dropAllBlobUrls(): void {
  for (const key of cached.keys()) dropCachedBlobUrl(key);
}

export const cachedKeys = () => [...cached.keys()];

/** The file behind an address that this cache gave out. */
export function blobForObjectUrl(url: string | null | undefined): Blob | null {
  if (!url) return null;
  for (const entry of cached.values()) if (entry.url === url) return entry.blob;
  return null;
}

/** What the files in memory take, for measurements. */
export function heldMedia(): { files: number; bytes: number } {
  return { files: cached.size, bytes: totalBytes };
}
