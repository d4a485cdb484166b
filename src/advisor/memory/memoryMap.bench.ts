/*
 * Measures how long the memory map takes to stand, and how long it holds up the page, with 6,000
 * remembered messages. The memory is made up and written to the store of the account, so that
 * opening starts from stored records. Three measurements follow on the same account: opening, the
 * arrival of a message, and storing. The later two need the map that the last opening leaves
 * behind, so their order matters.
 */
import { queryClient } from '@/api/queryClient';
import { toCurrentUser } from '@/contract/users';
import { setAppSecret } from '@/crypto/vault/appSecrets';
import { getMessages } from '@/messaging/api/messages';
import { dialogsQuery } from '@/messaging/api/queries';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { type BenchmarkRow, watchPage } from '@/testing/benchmark';
import { addTestMessages, createTestChannel, createTestDialog } from '@/testing/conversations';
import { registerTestAccount } from '@/testing/people';
import { ensureMemoryGraph } from './buildMap';
import { dropMemory } from './installMap';
import { watchLiveMessages } from './liveMessages';
import { type MemoryMapSettings, patchMap, useMapState } from './mapState';
import { attachPreviewSignatures } from './record/deltaPlan';
import { serializeMemoryGraphCache } from './record/memoryCache';
import type { ConversationMemory } from './sources/conversationMemory';
import { deleteStoredMap, persistMemorySnapshot } from './storeMap';

const CONVERSATIONS = 10;
const MESSAGES = 600;

/**
 * Each makes up a fifth of the memory, 120 of the 600 messages of a conversation. Some name
 * people, files or topics and some name nothing, so the patterns meet both.
 */
const sentences = [
  'We decided to move the launch of project Atlas to May, thanks @sara',
  'Please send the report.pdf by Friday, the #budget needs it',
  'Lovely weather today, shall we walk along the river after lunch and talk it over?',
  'تصمیم گرفتیم جلسه را به فردا بیندازیم #برنامه',
  'See you at nine. I will bring tea, the map and something to eat for all of us.',
];

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Conversation and place in the text keep all records different, while the topics repeat after 90:
 * place 95 is given #topic5 again.
 */
function remembered(dialogId: number, now: string): ConversationMemory {
  return {
    dialogId,
    dialog: `Channel ${dialogId}`,
    type: 'channel',
    status: 'available',
    unreadable: 0,
    recentMessages: [],
    historyTruncated: false,
    lastSeenAt: now,
    memoryRecords: Array.from({ length: MESSAGES }, (_, place) => ({
      dialogId,
      // Far from those that the server gives.
      messageId: 1_000_000 + place,
      sender: `Person ${place % 7}`,
      text: `${sentences[place % sentences.length]} (${dialogId}, ${place}) #topic${place % 90}`,
      createdAt: now,
      saved: false,
      revision: 1,
    })),
  };
}

/**
 * Source and Saved Messages have to agree with what is stored below, or `isCurrentFor` refuses the
 * memory and no arrival is folded.
 */
const settingsFor = (savedDialogId: number): MemoryMapSettings => ({
  savedDialogId,
  sourceId: 'all',
  includeBoards: true,
  facts: '',
  reminders: [],
  isActive: true,
  isReady: true,
  isShown: true,
});

/**
 * Has no limit of its own: a condition that never comes true keeps the benchmark waiting.
 */
async function until(holds: () => boolean): Promise<void> {
  while (!holds()) await pause(5);
}

interface Round {
  time: number;
  /** How long the page stood still at most. */
  hold: number;
}

/** What else the machine does can only slow a round: the fastest one tells most. */
async function fastest(rounds: number, work: () => Promise<unknown>): Promise<Round> {
  // The two minima are kept apart and may come from different rounds: 300 ms with a hold of 40,
  // then 280 ms with a hold of 45, give 280 and 40.
  const best = { time: Number.POSITIVE_INFINITY, hold: Number.POSITIVE_INFINITY };
  for (let round = 0; round < rounds; round += 1) {
    const longest = watchPage();
    const start = performance.now();
    await work();
    // Taken before the wait for syncing, which therefore counts towards the hold but not towards
    // the time.
    best.time = Math.min(best.time, performance.now() - start);
    await until(() => !useMapState.getState().syncing);
    best.hold = Math.min(best.hold, longest());
    await pause(100);
  }
  return best;
}

/** Somebody with 6,000 remembered messages opens the map, looks at it, and gets a message. */
export async function benchMemoryMap(): Promise<BenchmarkRow[]> {
  const user = toCurrentUser(await registerTestAccount());
  useAuthStore.getState().setAuthenticated(user);
  useAiSettingsStore.getState().grantAllE2eeConsent();
  const savedDialogId = await createTestDialog(user.id);
  const ids = [savedDialogId];
  // Saved Messages is already in the list, so this adds nine channels to make ten conversations.
  while (ids.length < CONVERSATIONS) {
    const dialogId = await createTestChannel([user.id], `Channel ${ids.length}`);
    await addTestMessages(dialogId, user.id, ['hello']);
    ids.push(dialogId);
  }
  const dialogs = await queryClient.fetchQuery(dialogsQuery());
  const now = new Date().toISOString();
  const conversations = ids.map((dialogId) => remembered(dialogId, now));
  const stored = serializeMemoryGraphCache({
    sourceId: 'all',
    savedDialogId,
    conversations: attachPreviewSignatures(conversations, dialogs),
  });
  // Has to be the key under which the map is looked for.
  await setAppSecret(user.id, 'advisor-memory-graph-v1', stored);
  await pause(500);

  const opening = await fastest(5, async () => {
    // Without this, the second round would find the memory of the first still in place and measure
    // nothing.
    dropMemory();
    patchMap({ settings: settingsFor(savedDialogId) });
    const { coverage } = (await ensureMemoryGraph()).graph;
    // 10 × 600 = 6,000. Any other count stops the benchmark, so a map that stands quickly but
    // incomplete gives no figure.
    if (coverage.messages !== CONVERSATIONS * MESSAGES) throw new Error('Messages are missing.');
  });

  // The first channel; place 0 holds Saved Messages.
  const [, dialogId = 0] = ids;
  const { setInitial, upsertIncoming } = useMessageStore.getState();
  // Filled before the watching starts, so that the first page is not itself taken for an arrival.
  setInitial(dialogId, await getMessages(dialogId));
  const stop = watchLiveMessages();
  const arrival = await fastest(8, async () => {
    await addTestMessages(dialogId, user.id, ['We decided to leave at nine']);
    // Kept before the store hears of the message. `madeOf` changes only with a new graph, whereas
    // `inputs` would already differ while the graph is still behind.
    const known = useMapState.getState().madeOf;
    for (const message of (await getMessages(dialogId)).messages) upsertIncoming(dialogId, message);
    await until(() => useMapState.getState().madeOf !== known);
  });
  // Stopped before storing is measured, so that no fold runs into those rounds.
  stop();

  const storing = await fastest(5, async () => {
    const { inputs } = useMapState.getState();
    if (inputs !== null) await persistMemorySnapshot(inputs);
  });
  await deleteStoredMap(user.id);
  patchMap({ settings: null });
  // Only the first row is a duration; the others give the longest standstill in the best round.
  return [
    {
      name: 'Memory map: 6,000 stored messages stand',
      value: opening.time,
      unit: 'ms',
      limit: 1000,
    },
    { name: '… the page stands still meanwhile', value: opening.hold, unit: 'ms', limit: 50 },
    { name: '… while a message is put on the map', value: arrival.hold, unit: 'ms', limit: 16 },
    { name: '… while all of it is stored', value: storing.hold, unit: 'ms', limit: 50 },
  ];
}
