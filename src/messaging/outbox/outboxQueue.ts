import { isPositiveId } from '@/lib/ids';
import { safeStorage } from '@/lib/storage';
import { TaskChains } from '@/lib/taskChains';
import { goOnAfter } from '@/messaging/store/localMessage';
import { isValidOutboxItem, type OutboxItem } from './outboxItem';
import {
  clearOutboxStore,
  deleteOutboxRecord,
  hasOutboxRecord,
  readOutboxRecords,
  writeOutboxRecord,
} from './outboxRecords';

const CHANGED_KEY = 'osmire.outbox.changed';

/** Of every account that was signed in to this page, in the order of sending. */
let queue: readonly OutboxItem[] = [];
/** Those whose record is not written yet. */
const unsaved = new Set<OutboxItem>();
const loadedAccounts = new Set<number>();
const loads = new Map<number, Promise<void>>();
/** All writes of an account happen one after the other, in the order in which they were asked for. */
const writes = new TaskChains<number>();
/** Rise with every change, so that a slow reading of the records never undoes one. */
const generations = new Map<number, number>();

const generationOf = (userId: number) => generations.get(userId) ?? 0;

function raiseGeneration(userId: number): void {
  generations.set(userId, generationOf(userId) + 1);
}

export function queuedItems(userId: number): OutboxItem[] {
  return queue.filter((item) => item.userId === userId);
}

export function findQueued(userId: number, tempId: string): OutboxItem | undefined {
  return queue.find((item) => item.userId === userId && item.tempId === tempId);
}

function removeFromQueue(concerns: (item: OutboxItem) => boolean): void {
  for (const item of queue) if (concerns(item)) unsaved.delete(item);
  queue = queue.filter((item) => !concerns(item));
}

/** Other tabs then read the records again. */
function announceChange(userId: number): void {
  safeStorage.set(CHANGED_KEY, `${userId}:${crypto.randomUUID()}`);
}

function parseItem(userId: number, tempId: string, json: string): OutboxItem | null {
  try {
    const item: unknown = JSON.parse(json);
    return isValidOutboxItem(item) && item.userId === userId && item.tempId === tempId
      ? item
      : null;
  } catch {
    return null;
  }
}

async function load(userId: number): Promise<void> {
  for (;;) {
    const generation = generationOf(userId);
    await writes.settled(userId);
    const records = await readOutboxRecords(userId);
    if (generation !== generationOf(userId)) continue;
    const kept = queue.filter((item) => item.userId !== userId || unsaved.has(item));
    const stored = [...records]
      .map(([tempId, json]) => parseItem(userId, tempId, json))
      .filter((item) => item !== null)
      .filter(({ tempId }) => !kept.some((item) => item.tempId === tempId));
    for (const { queuedAt } of stored) goOnAfter(queuedAt);
    queue = [...kept, ...stored].sort((a, b) => a.queuedAt - b.queuedAt);
    loadedAccounts.add(userId);
    return;
  }
}

export function ensureOutboxLoaded(userId: number): Promise<void> {
  if (loadedAccounts.has(userId)) return Promise.resolve();
  let running = loads.get(userId);
  if (running === undefined) {
    running = load(userId).finally(() => loads.delete(userId));
    loads.set(userId, running);
  }
  return running;
}

/** Reads the records once more: another tab's news of them may still be on its way. */
export function reloadOutbox(userId: number): Promise<void> {
  loadedAccounts.delete(userId);
  return ensureOutboxLoaded(userId);
}

/** Takes the place of an item of the same operation. */
export function addToQueue(item: OutboxItem): void {
  raiseGeneration(item.userId);
  removeFromQueue(({ userId, tempId }) => userId === item.userId && tempId === item.tempId);
  unsaved.add(item);
  queue = [...queue, item];
}

/** Puts a message that was sealed anew in the place of the same one, if that still waits. */
export function replaceQueued(renewed: OutboxItem): void {
  const { userId, tempId } = renewed;
  const before = findQueued(userId, tempId);
  if (before === undefined) return;
  raiseGeneration(userId);
  unsaved.delete(before);
  unsaved.add(renewed);
  queue = queue.map((item) => (item === before ? renewed : item));
}

/**
 * Makes sure that an item is stored. Answers the item as it is queued then, or null when it has been
 * cancelled or acknowledged meanwhile, here or in another tab.
 */
export function saveQueued(userId: number, tempId: string): Promise<OutboxItem | null> {
  return writes.run(userId, async () => {
    const item = findQueued(userId, tempId);
    if (item === undefined) return null;
    if (unsaved.has(item)) {
      // Also before: a page that is closed as it writes tells nobody afterwards.
      announceChange(userId);
      await writeOutboxRecord(userId, tempId, JSON.stringify(item));
      unsaved.delete(item);
      announceChange(userId);
    } else if (!(await hasOutboxRecord(userId, tempId))) {
      removeFromQueue((queued) => queued === item);
    }
    return findQueued(userId, tempId) ?? null;
  });
}

export async function dropQueued(userId: number, tempId: string): Promise<void> {
  raiseGeneration(userId);
  removeFromQueue((item) => item.userId === userId && item.tempId === tempId);
  // A record that stays is sent once more by the next page, and the server knows it already.
  await writes.run(userId, () => deleteOutboxRecord(userId, tempId)).catch(() => undefined);
  announceChange(userId);
}

export async function dropAllQueued(userId: number): Promise<void> {
  raiseGeneration(userId);
  loadedAccounts.add(userId);
  removeFromQueue((item) => item.userId === userId);
  try {
    await writes.run(userId, () => clearOutboxStore(userId));
  } finally {
    announceChange(userId);
  }
}

/** Calls back with the account when another tab has changed its queue; it is read again when it is needed. */
export function followOtherTabs(onChange: (userId: number) => void): void {
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key !== CHANGED_KEY || newValue === null) return;
    const userId = Number(newValue.split(':', 1)[0]);
    if (!isPositiveId(userId)) return;
    loadedAccounts.delete(userId);
    raiseGeneration(userId);
    onChange(userId);
  });
}

/** Earlier versions kept messages outside the vault. */
export function removeLegacyQueues(): void {
  try {
    const isLegacy = /^osmire\.outbox\.(v[12]$|v[34]\.)/;
    for (const key of Object.keys(localStorage)) if (isLegacy.test(key)) safeStorage.remove(key);
  } catch {
    // Nothing is kept where storage is blocked.
  }
}
