/*
 * Checks the stored memory map from end to end: which conversations are planned for another
 * reading, how the result is merged into what is kept, how much is kept, and which stored texts
 * are accepted. Small builders make records, conversations and list rows that agree with each
 * other, and each case changes just the field it is about. Several expectations compare object
 * identity, because the graph tells by it which texts it has already read.
 */
import { expect, test } from 'vitest';
import type { ConversationMemory, MemoryRecord } from '@/advisor/memory/sources/conversationMemory';
import type { DialogSummary } from '@/contract/dialogs';
import { compactConversationMemory } from './compactMemory';
import { memoryPreviewSignature, planMemoryDeltaSync } from './deltaPlan';
import {
  isValidBoardSnapshotList,
  isValidVoiceMemoryList,
  parseMemoryGraphCache,
  serializeMemoryGraphCache,
} from './memoryCache';
import { mergeConversationMemory } from './mergeMemory';

const NOON = '2026-01-01T12:00:00.000Z';
const LATER = '2026-01-01T12:00:01.000Z';

const recordOf = (messageId: number, fields: Partial<MemoryRecord> = {}): MemoryRecord => ({
  dialogId: 7,
  messageId,
  sender: 'Sara',
  text: `Message ${messageId}`,
  createdAt: NOON,
  saved: false,
  revision: 1,
  ...fields,
});

/**
 * Read up to noon, the time of its records and of the last message in the list, so by default
 * nothing is newer. It has no preview signature; cases that need one add it.
 */
const memory = (
  fields: Partial<ConversationMemory> = {},
  records = [recordOf(1), recordOf(2)],
): ConversationMemory => ({
  dialogId: 7,
  dialog: 'Hike',
  type: 'group',
  status: 'available',
  unreadable: 0,
  recentMessages: [],
  historyTruncated: false,
  lastSeenAt: NOON,
  memoryRecords: records,
  ...fields,
});

/**
 * Messages are numbered from 1, so the first id that is left shows how many were cut. The dialog
 * id goes into the records as well, since a record of another conversation is refused.
 */
const many = (dialogId: number, count: number) =>
  memory(
    { dialogId },
    Array.from({ length: count }, (_, place) => recordOf(place + 1, { dialogId })),
  );

const lastMessage = { createdAt: NOON, type: 'text', content: 'hello' } as const;
/**
 * An empty object gives the usual last message, null a conversation without one.
 */
const row = (last: object | null) =>
  ({ dialogId: 7, lastMessage: last && { ...lastMessage, ...last } }) as DialogSummary;
const previewSignature = memoryPreviewSignature(lastMessage);

// The value is fixed on purpose. If the calculation changed, no stored signature would match any
// more and conversations without newer messages would be read again.
test('the signature is the one that stored records hold', () => {
  expect(memoryPreviewSignature({ ...lastMessage, createdAt: '2026-01-01T10:00:00.000Z' })).toBe(
    'c2a46c09',
  );
  expect(memoryPreviewSignature(null)).toBe('');
});

// Where the last message is no newer than the reading, the signature decides: the edited one has
// the same time but other content, and so needs its newest page again. A newer message is decided
// by time alone, before signatures are compared.
test.each([
  ['nothing is known of it', undefined, row({}), 'reconcile'],
  ['its last message is known', memory({ previewSignature }), row({}), undefined],
  ['its last message was edited', memory({ previewSignature }), row({ content: 'x' }), 'reconcile'],
  ['it has a newer message', memory(), row({ createdAt: LATER }), 'delta'],
  ['it left the list', memory(), undefined, 'delta'],
  ['it left the list unread', memory({ lastSeenAt: '' }, []), undefined, 'reconcile'],
  ['it is empty by now', memory(), row(null), 'reconcile'],
  ['it is empty still', memory({}, []), row(null), undefined],
  ['it was never read', memory({ lastSeenAt: 'x' }, []), row({}), 'reconcile'],
])('a conversation where %s', (_, known, listed, mode) => {
  const plan = planMemoryDeltaSync(known ? [known] : [], listed ? [listed] : [], [7]);
  // One millisecond before noon, as another message of the same millisecond may have followed.
  // Spreading false adds no field, so the other modes expect no since.
  const since = mode === 'delta' && { since: '2026-01-01T11:59:59.999Z' };
  expect(plan).toEqual(mode === undefined ? [] : [{ dialogId: 7, mode, ...since }]);
});

test('what is read again replaces what it covers, and all else stays the same objects', () => {
  const kept = compactConversationMemory([memory(), memory({ dialogId: 8 }, [])]);
  const [first] = kept[0]?.memoryRecords ?? [];
  // Record 1 is an equal but new object, record 3 is new. Record 2 is missing although the reading
  // covered it, as the removals say, so it has to go.
  const fresh = memory({ lastSeenAt: LATER }, [recordOf(1), recordOf(3)]);
  const [merged, other] = mergeConversationMemory(kept, [fresh], new Map([[7, new Set([1, 2])]]));
  expect(merged?.memoryRecords.map(({ messageId }) => messageId)).toEqual([1, 3]);
  // Identity, not equality: the merge must hand back the known object for an unchanged record.
  expect(merged?.memoryRecords[0]).toBe(first);
  expect(merged?.lastSeenAt).toBe(LATER);
  expect(other).toBe(kept[1]);

  // A failed reading must not wipe what is kept, neither the records nor the status.
  const failed = memory({ status: 'unavailable' }, []);
  expect(mergeConversationMemory(kept, [failed], new Map())).toEqual(kept);
  // For a reconciled conversation the time is taken from the new reading even if it has none, so
  // the old one must not linger.
  const { lastSeenAt: _, ...emptied } = memory({}, []);
  const [reconciled] = mergeConversationMemory(kept, [emptied], new Map(), new Set([7]));
  expect(reconciled).not.toHaveProperty('lastSeenAt');
});

test('spoilers are covered, also in a map that was stored before they were', () => {
  const [kept] = compactConversationMemory([memory({}, [recordOf(1, { text: 'It is ||Tom||!' })])]);
  expect(kept?.memoryRecords[0]?.text).toBe('It is [Spoiler]!');
});

test('the more conversations, the less is kept of each', () => {
  const four = compactConversationMemory([1, 2, 3, 4].map((id) => many(id, 1600)));
  expect(four.map(({ memoryRecords }) => memoryRecords.length)).toEqual([1500, 1500, 1500, 1500]);
  // Of the messages 1 to 1600 the last 1500 stay, and those begin at 101.
  expect(four[0]?.memoryRecords[0]?.messageId).toBe(101);
});

const selection = { sourceId: 'all', savedDialogId: 1, selectedIds: [7] };
/**
 * The changes are laid over the finished JSON, past the compaction, so they can bring in values
 * that serializing would not write.
 */
const stored = (conversations: ConversationMemory[], changes: object = {}) =>
  JSON.stringify({
    ...JSON.parse(serializeMemoryGraphCache({ ...selection, conversations }, 5)),
    ...changes,
  });
const lists = (count: number, records: number) =>
  Array.from({ length: count }, (_, place) => many(place + 1, records));
const ids = (count: number) => Array.from({ length: count }, (_, place) => place + 1);

// Apart from the first, each text differs from an acceptable one in a single respect. Cutting off
// the first character removes the opening brace, so the parser throws and the result must still be
// null.
test.each([
  ['as it was stored', stored([memory()]), true],
  ['of another version', stored([memory()], { version: 2 }), false],
  ['of another source', stored([memory()], { sourceId: 'groups' }), false],
  ['that is damaged', stored([memory()]).slice(1), false],
  ['with lines', stored([memory()]).replace('"recentMessages":[]', '"recentMessages":[1]'), false],
  ['with a record of elsewhere', stored([memory({}, [recordOf(1, { dialogId: 8 })])]), false],
  ['without records', stored([memory()]).replace('memoryRecords', 'others'), false],
  ['of one conversation twice', stored([memory(), memory()]), false],
  ['with a board of no role', stored([memory()], { boards: [{ id: 'b' }] }), false],
])('a record %s', (_, text, isAccepted) => {
  expect(parseMemoryGraphCache(text, selection) !== null).toBe(isAccepted);
});

// 202 conversations with 30 messages stay below 6200 records in total, so it is the limit of 201
// conversations that refuses them.
test.each([
  [201, 30, true],
  [202, 30, false],
  [1, 2000, true],
])('%i conversations with %i messages each are accepted: %s', (count, records, isAccepted) => {
  const text = stored(lists(count, records));
  // Selects exactly the ids that were stored, which leaves only the limits to decide.
  const found = parseMemoryGraphCache(text, { ...selection, selectedIds: ids(count) });
  expect(found !== null).toBe(isAccepted);
});

test('what is no longer selected is left out where that is allowed, and refused elsewhere', () => {
  const text = stored([memory(), memory({ dialogId: 8 }, [])]);
  expect(parseMemoryGraphCache(text, selection)).toBeNull();
  const found = parseMemoryGraphCache(text, { ...selection, allowRemovedIds: true });
  expect(found).toMatchObject({ pruned: true, conversations: [{ dialogId: 7 }] });
  // Now 9 is selected but not stored, which is refused unless added ids are allowed.
  const more = { ...selection, selectedIds: [7, 8, 9] };
  expect(parseMemoryGraphCache(text, more)).toBeNull();
  expect(parseMemoryGraphCache(text, { ...more, allowAddedIds: true })).not.toBeNull();
});

test('lists of boards and voice notes are held against their limits', () => {
  const board = {
    id: 'b1',
    title: '',
    description: '',
    updatedAt: NOON,
    role: 'viewer',
    lists: [],
    members: [],
    activity: [],
    cards: [],
  };
  expect(isValidBoardSnapshotList([board])).toBe(true);
  expect(isValidBoardSnapshotList([board, board])).toBe(false);
  expect(isValidBoardSnapshotList([{ ...board, title: 'x'.repeat(201) }])).toBe(false);
  // The transcript has exactly the greatest length allowed, so this also pins the limit as
  // inclusive.
  const voice = {
    dialogId: 7,
    messageId: 1,
    createdAt: NOON,
    updatedAt: NOON,
    transcript: 'x'.repeat(4100),
    minutes: '',
    transcriptTruncated: true,
    minutesTruncated: false,
  };
  expect(isValidVoiceMemoryList([voice])).toBe(true);
  expect(isValidVoiceMemoryList([{ ...voice, updatedAt: 'soon' }])).toBe(false);
});
