import {
  appSecretTime,
  deleteAppSecret,
  findAppSecret,
  getAppSecret,
  setAppSecret,
} from '@/crypto/vault/appSecrets';
import { text } from '@/i18n/text';
import { TaskChains } from '@/lib/taskChains';
import { isSignedIn } from '@/session/session';
import { mayKeep, patchMap, useMapState } from './mapState';
import type { MemoryInputs } from './memorySnapshot';
import { serializeMemoryGraphCache } from './record/memoryCache';

const NAME = 'advisor-memory-graph-v1';

/** Whatever writes or deletes the record of an account waits for its turn. */
const turns = new TaskChains<number>();

/** What may be written; it outlives the screen that it was made for. */
let latest: MemoryInputs | null = null;
/** What has not been written yet. */
let unsaved: MemoryInputs | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;
let dueAt = Number.POSITIVE_INFINITY;

async function write(inputs: MemoryInputs): Promise<void> {
  const { userId } = inputs;
  if (inputs !== latest || !mayKeep(inputs)) return;
  try {
    const savedAt = Date.now();
    await setAppSecret(userId, NAME, serializeMemoryGraphCache(inputs, savedAt));
    // A later state will be written in its turn, but what may not be kept must not wait for that.
    if (latest === null || !mayKeep(inputs)) await deleteAppSecret(userId, NAME);
    else if (useMapState.getState().inputs === inputs) patchMap({ savedAt, saveError: '' });
  } catch {
    if (useMapState.getState().inputs !== inputs) return;
    patchMap({ saveError: text('Could not save the local memory map. Check device storage.') });
  }
}

/** Writes down what is remembered now. Never fails: the map says when it could not be saved. */
export function persistMemorySnapshot(inputs: MemoryInputs): Promise<void> {
  if (unsaved === inputs) unsaved = null;
  return turns.run(inputs.userId, () => write(inputs));
}

function saveNow(): void {
  clearTimeout(timer);
  dueAt = Number.POSITIVE_INFINITY;
  if (unsaved !== null) void persistMemorySnapshot(unsaved);
}

/**
 * Sealing thousands of messages holds the page for longer than a message may: several changes are stored together, at the
 * latest when the page is hidden.
 */
export function persistWithin(milliseconds: number, inputs: MemoryInputs): void {
  unsaved = inputs;
  const due = performance.now() + milliseconds;
  if (due >= dueAt) return;
  clearTimeout(timer);
  dueAt = due;
  timer = setTimeout(saveNow, milliseconds);
}

document.addEventListener('visibilitychange', () => {
  if (document.hidden) saveNow();
});

/** Settles when nothing waits to be stored any more; fails when it could not be. */
export async function storeWaiting(userId: number): Promise<void> {
  saveNow();
  await turns.run(userId, async () => undefined);
  const { saveError } = useMapState.getState();
  if (saveError !== '') throw new Error(saveError);
}

/** Names what may be written from now on; null takes back all that waits to be. */
export function allowToStore(inputs: MemoryInputs | null): void {
  latest = inputs;
  if (unsaved !== null) unsaved = inputs;
}

/** The screen closes: what has not been stored yet is stored now, and then leaves memory. */
export function finishStoring(): void {
  saveNow();
  const last = latest;
  if (last === null) return;
  void turns.run(last.userId, async () => {
    if (latest === last && useMapState.getState().inputs !== last) latest = null;
  });
}

export const readStoredMap = (userId: number) =>
  turns.run(userId, () => getAppSecret(userId, NAME));

/** When it was written, without opening it. */
export const storedMapTime = (userId: number) => appSecretTime(userId, NAME);

export const deleteStoredMap = (userId: number) =>
  turns.run(userId, () => deleteAppSecret(userId, NAME));

/** Gives the stored text to `change`: null deletes it, the same text leaves it alone. */
export const changeStoredMap = (userId: number, change: (stored: string) => string | null) =>
  turns.run(userId, async () => {
    const stored = await findAppSecret(userId, NAME);
    if (stored === null || !isSignedIn(userId)) return;
    const changed = change(stored);
    if (changed === null) await deleteAppSecret(userId, NAME);
    else if (changed !== stored) await setAppSecret(userId, NAME, changed);
  });
