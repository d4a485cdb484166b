/*
 * Lets at most two media loads run at once. A settled run frees its slot and starts the next
 * waiting one; an abort withdraws a load only while it waits.
 */
import { readFirst } from '@/messaging/api/readFirst';

const PARALLEL_LOADS = 2;

interface WaitingLoad {
  start: () => void;
}

/** Newest first: what was asked for last is what somebody is looking at. */
const waiting: WaitingLoad[] = [];
let running = 0;

const aborted = () => new DOMException('Media loading was aborted.', 'AbortError');

function startNext(): void {
  while (running < PARALLEL_LOADS) {
    const load = waiting.shift();
    if (load === undefined) return;
    running += 1;
    load.start();
  }
}

export function enqueueMediaLoad<T>(run: () => Promise<T>, signal: AbortSignal): Promise<T> {
  return new Promise<T>((resolve, reject) => {
    if (signal.aborted) {
      reject(aborted());
      return;
    }
    const withdraw = () => {
      const place = waiting.indexOf(load);
      if (place >= 0) waiting.splice(place, 1);
      reject(aborted());
    };
    const load: WaitingLoad = {
      start: () => {
        // From here on an abort no longer rejects at once: `run` has to heed the signal itself,
        // and holds its slot until it settles.
        signal.removeEventListener('abort', withdraw);
        const end = () => {
          running -= 1;
          startNext();
        };
        readFirst(run()).then(resolve, reject).finally(end);
      },
    };
    signal.addEventListener('abort', withdraw, { once: true });
    // With two running, if C and then D are asked for, D starts first.
    waiting.unshift(load);
    startNext();
  });
}
