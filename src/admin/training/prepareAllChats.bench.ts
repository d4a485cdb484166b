import { toCurrentUser } from '@/contract/users';
import { writePlaintext } from '@/crypto/vault/plaintextStore';
import { getMessages } from '@/messaging/api/messages';
import { useAuthStore } from '@/session/authStore';
import { type BenchmarkRow, watchTasks } from '@/testing/benchmark';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { writeMessage } from '@/testing/encryptedMessages';
import { equip, type Person, registerPerson, registerTestAccount } from '@/testing/people';
import { batchTrainingSources } from './batchTrainingSources';
import { prepareAllChats } from './prepareAllChats';

const WRITTEN_ELSEWHERE = 200;
const WRITTEN_HERE = 4800;
const POSTED = 5000;
const AT_ONCE = 800;
const ALL = WRITTEN_ELSEWHERE + WRITTEN_HERE + POSTED;
const KEYS = 20;
const NAMES = ['Ada Lovelace', 'Ada', 'Northern Light', 'IT'];

const textOf = (n: number) =>
  `Ada wrote on day ${n}: the train to Northern Light leaves at seven, call +98 912 345 6789. `.repeat(
    1 + (n % 4),
  );

/** An encrypted conversation: most texts are stored here, some have to be decrypted. */
async function fillDirect(ada: Person, bea: Person): Promise<void> {
  const dialogId = await createTestDialog(ada.userId, bea.userId);
  const sealed = await writeMessage(ada, bea, textOf(0));
  const kept = Array.from({ length: WRITTEN_HERE }, (_, n) => ({
    ...sealed,
    content: `${sealed.content?.slice(0, -12)}${String(n).padStart(10, '0')}"}`,
    operationId: crypto.randomUUID(),
  }));
  // The server takes no endless bodies.
  for (let first = 0; first < kept.length; first += AT_ONCE) {
    await addTestMessages(dialogId, ada.userId, kept.slice(first, first + AT_ONCE));
  }
  let beforeId: number | null = null;
  do {
    const page = await getMessages(dialogId, { limit: 100, beforeId });
    const store = page.messages.map(({ id, content, revision }) =>
      writePlaintext(ada.userId, dialogId, id, textOf(id), content, revision, ada.userId),
    );
    await Promise.all(store);
    beforeId = page.nextBeforeId;
  } while (beforeId !== null);
  const others: Awaited<ReturnType<typeof writeMessage>>[] = [];
  while (others.length < WRITTEN_ELSEWHERE) {
    others.push(await writeMessage(ada, bea, textOf(others.length)));
  }
  await addTestMessages(dialogId, ada.userId, others);
}

/** 10,000 own messages: stopped in the middle, and prepared from the beginning again. */
export async function benchPreparingAllChats(): Promise<BenchmarkRow[]> {
  const bea = await registerPerson();
  const account = await registerTestAccount({ platformRole: 'owner' });
  const ada: Person = { username: account.username, ...(await equip(account.id)) };
  await fillDirect(ada, bea);
  const channelId = await createTestChannel([ada.userId]);
  await addTestMessages(
    channelId,
    ada.userId,
    Array.from({ length: POSTED }, (_, n) => textOf(n)),
  );
  useAuthStore.getState().setAuthenticated(toCurrentUser(account));

  // What was done before must not count as a task of the preparation, nor must taking away what it has left.
  (globalThis as { gc?: () => void }).gc?.();
  await new Promise((resolve) => setTimeout(resolve, 100));
  const endWatch = watchTasks();
  const stop = new AbortController();
  const stopped = prepareAllChats(ada.userId, NAMES, stop.signal, () => stop.abort()).then(
    () => false,
    () => true,
  );
  if (!(await stopped)) throw new Error('The preparation went on.');
  const start = performance.now();
  const { signal } = new AbortController();
  const { sources, unreadable } = await prepareAllChats(ada.userId, NAMES, signal, () => undefined);
  const time = performance.now() - start;
  const longest = endWatch();
  if (sources.length !== ALL || unreadable > 0) {
    throw new Error(`${sources.length} prepared, ${unreadable} unreadable`);
  }
  const counting = performance.now();
  for (let key = 0; key < KEYS; key += 1) batchTrainingSources(sources);
  const counted = (performance.now() - counting) / KEYS;
  return [
    { name: 'Training: 10,000 own messages prepared', value: time, unit: 'ms', limit: 120_000 },
    { name: '… longest task (0: all within 50 ms)', value: longest, unit: 'ms', limit: 50 },
    { name: '… batches counted at a key', value: counted, unit: 'ms', limit: 16 },
  ];
}
