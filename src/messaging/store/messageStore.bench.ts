/*
 * Times the message store on one conversation of 100,000 messages and returns four rows, each with
 * its limit in milliseconds. The steps share the one global store and build on each other: the
 * first fills it, and the later ones work on what it holds by then. The store is emptied once the
 * timing is done.
 */
import type { ChatMessage } from '@/contract/messages';
import type { BenchmarkRow } from '@/testing/benchmark';
import { testMessage } from '@/testing/messages';
import { emptyDialogEntry, useMessageStore } from './messageStore';

const MESSAGES = 100_000;
const DIALOG = 7;

/** Milliseconds of the fastest round: what else the machine does can only slow the others. */
function fastest(rounds: number, work: (round: number) => void): number {
  const times = Array.from({ length: rounds }, (_, round) => {
    const start = performance.now();
    work(round);
    return performance.now() - start;
  });
  return Math.min(...times);
}

export function benchMessageStore(): BenchmarkRow[] {
  const store = useMessageStore.getState();
  const time = (id: number) => new Date(1_700_000_000_000 + id * 1000).toISOString();
  const message = (id: number, fields: Partial<ChatMessage> = {}) =>
    testMessage({ id, dialogId: DIALOG, createdAt: time(id), operationId: `op-${id}`, ...fields });
  const items = Array.from({ length: MESSAGES }, (_, i) => message(i + 1));
  const page = { messages: items.slice(40_000, 40_050), hasMore: true, nextBeforeId: 40_001 };

  const whole = fastest(5, () => store.hydrateCache({ [DIALOG]: { ...emptyDialogEntry, items } }));
  // The entry left by the step above is not `loaded`, so the saved items are merged with the
  // 100,000 held ones. After `mergeSearchPage`, which sets `loaded`, only unsent ones would be
  // taken over.
  const twice = fastest(5, () => store.restoreCache({ [DIALOG]: { ...emptyDialogEntry, items } }));
  // Each round needs a new id, 100,001 to 100,020, or it would time a replacement.
  const arrival = fastest(20, (round) =>
    store.upsertIncoming(DIALOG, message(MESSAGES + 1 + round)),
  );
  const older = fastest(20, () => store.mergeSearchPage(DIALOG, page));
  store.clearAll();
  const suffix = 'in a conversation of 100,000 messages';
  return [
    { name: 'Message store: 100,000 messages merged', value: whole, unit: 'ms', limit: 1000 },
    { name: '… with a second copy of each', value: twice, unit: 'ms', limit: 3000 },
    { name: `Message store: one message arrives ${suffix}`, value: arrival, unit: 'ms', limit: 50 },
    { name: `Message store: a page of 50 arrives ${suffix}`, value: older, unit: 'ms', limit: 50 },
  ];
}
