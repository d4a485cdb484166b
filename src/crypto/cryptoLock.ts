import { text } from '@/i18n/text';
import { CodedError } from '@/lib/codedError';

export class CryptoLockUnavailableError extends CodedError {
  override readonly name = 'CryptoLockUnavailableError';

  constructor() {
    super(
      text('This browser cannot safely serialize encrypted sends across tabs.'),
      'CRYPTO_LOCK_UNAVAILABLE',
    );
  }
}

interface QueuedWork {
  run(): Promise<void>;
  reject(error: unknown): void;
}

const queues = new Map<string, QueuedWork[]>();
const acquisitionListeners = new Set<(key: string) => void>();

/**
 * Runs `work` when nothing else runs under `key`, in this tab or any other.
 *
 * The lock is not re-entrant: work that waits for a call under its own key waits for ever. Nested locks
 * are taken in the order `key-life:`, `ogs1-exchange:`, `omr1:`, `prekey-repair:`, then one of the innermost
 * `identity:`, `prekeys:`, `kt:`, `ogs1:` and `reactions:`, inside which nothing more is taken.
 */
export function withCryptoLock<T>(key: string, work: () => T | Promise<T>): Promise<T> {
  return new Promise<T>((resolve, reject) => {
    const entry: QueuedWork = {
      async run() {
        try {
          resolve(await work());
        } catch (error) {
          reject(error);
        }
      },
      reject,
    };
    const queue = queues.get(key);
    if (queue === undefined) {
      const created = [entry];
      queues.set(key, created);
      void acquire(key, created);
    } else {
      queue.push(entry);
    }
  });
}

/** Calls `listener` each time this tab has got the lock of a key: another tab may have written meanwhile. */
export function onCryptoLockAcquired(listener: (key: string) => void): () => void {
  acquisitionListeners.add(listener);
  return () => {
    acquisitionListeners.delete(listener);
  };
}

async function acquire(key: string, queue: QueuedWork[]): Promise<void> {
  try {
    while (queue.length > 0) {
      if (navigator.locks === undefined) throw new CryptoLockUnavailableError();
      await navigator.locks.request(`osmire-crypto:${key}`, () => runQueue(key, queue));
    }
  } catch (error) {
    for (const entry of queue.splice(0)) entry.reject(error);
  }
  queues.delete(key);
}

async function runQueue(key: string, queue: QueuedWork[]): Promise<void> {
  for (const listener of [...acquisitionListeners]) listener(key);
  for (let entry = queue.shift(); entry !== undefined; entry = queue.shift()) {
    await entry.run();
  }
}
