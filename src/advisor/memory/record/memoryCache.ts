/*
 * Turns what is remembered of an account into one JSON string and reads such a string back. On the
 * way out the conversations are compacted first. On the way in the text passes a length check, the
 * parser and the schemas below, and then its source, saved dialog and conversation ids are
 * compared with the current selection. Text that fails any of these steps gives null, not an
 * exception. The schemas for boards and voice notes also serve as type guards for lists that come
 * from elsewhere.
 */
import * as v from 'valibot';
import type { MemoryInputs } from '@/advisor/memory/memorySnapshot';
import type { BoardSnapshot } from '@/advisor/memory/sources/boardSnapshot';
import {
  type ConversationMemory,
  memoryStatuses,
} from '@/advisor/memory/sources/conversationMemory';
import type { VoiceMemoryRecord } from '@/contract/voice';
import { isPositiveId } from '@/lib/ids';
import { compactConversationMemory, type KeptConversation } from './compactMemory';

/** What a device keeps of the memory map. The graph is made anew from it. */
export interface MemoryGraphCache {
  version: 1;
  sourceId: string;
  savedDialogId: number;
  updatedAt: number;
  conversations: KeptConversation[];
  boards?: BoardSnapshot[];
  voiceMemories?: VoiceMemoryRecord[];
  voiceIndexTruncated?: boolean;
}

const LONGEST_CACHE = 24_000_000;
/**
 * Counts the records of all conversations together, beside the limit of 2000 for a single one:
 * four conversations of 1500 make 6000 and pass, four of 2000 do not.
 */
const MOST_RECORDS = 6200;
const MOST_CARDS = 6000;

const text = (length: number) => v.pipe(v.string(), v.maxLength(length));
const filled = (length: number) => v.pipe(text(length), v.minLength(1));
const list = <Item extends v.GenericSchema>(item: Item, length: number) =>
  v.pipe(v.array(item), v.maxLength(length));
const id = v.custom<number>(isPositiveId);
const count = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
/**
 * Refuses text that Date.parse cannot read. Fields declared as plain text(64), such as the
 * createdAt of a note, may hold anything of that length.
 */
const time = v.pipe(
  text(64),
  v.check((value) => !Number.isNaN(Date.parse(value))),
);

/**
 * Equal keys fall together in the set, so a duplicate makes it smaller than the list. An empty
 * list passes.
 */
const isUnique = <T>(items: readonly T[], key: (item: T) => unknown) =>
  new Set(items.map(key)).size === items.length;

const note = v.object({ name: text(100), text: text(800), createdAt: text(64) });

const card = v.object({
  id: text(80),
  listId: text(80),
  title: text(200),
  description: text(1200),
  labels: list(text(60), 100),
  completed: v.boolean(),
  dueDate: v.nullable(text(64)),
  assignees: list(id, 500),
  checklist: list(v.object({ title: text(200), done: v.boolean() }), 500),
  dependencies: list(text(80), 500),
  attachments: list(text(200), 500),
  comments: list(note, 1000),
});

const board = v.object({
  id: filled(80),
  title: text(200),
  description: text(1200),
  updatedAt: time,
  role: v.picklist(['owner', 'editor', 'viewer']),
  lists: list(v.object({ id: text(80), title: text(120) }), 500),
  members: list(v.object({ id, name: text(100) }), 500),
  activity: list(note, 5000),
  cards: list(card, 3000),
});

/**
 * The checks run only once the value has the right shape, so they can rely on each board having an
 * id and cards. Two boards with the full 3000 cards just reach the common limit; a third card list
 * may then only be empty.
 */
const boardList = v.pipe(
  list(board, 200),
  v.check((boards) => isUnique(boards, (each) => each.id)),
  v.check((boards) => boards.reduce((sum, { cards }) => sum + cards.length, 0) <= MOST_CARDS),
);

const voiceList = v.pipe(
  list(
    v.object({
      dialogId: id,
      messageId: id,
      createdAt: time,
      updatedAt: time,
      transcript: text(4100),
      minutes: text(4100),
      transcriptTruncated: v.boolean(),
      minutesTruncated: v.boolean(),
    }),
    1000,
  ),
  v.check((memories) => isUnique(memories, ({ messageId }) => messageId)),
);

/**
 * Uses the same schema as the cache, so a list that passes here is also accepted as the boards of
 * a stored map.
 */
export const isValidBoardSnapshotList = (value: unknown): value is BoardSnapshot[] =>
  v.is(boardList, value);

export const isValidVoiceMemoryList = (value: unknown): value is VoiceMemoryRecord[] =>
  v.is(voiceList, value);

const record = v.object({
  dialogId: v.number(),
  messageId: id,
  sender: text(60),
  username: v.optional(text(60)),
  text: text(1200),
  createdAt: text(64),
  saved: v.boolean(),
  fileName: v.optional(text(200)),
  revision: v.optional(count),
});

/**
 * The limits match what compactConversationMemory writes: no recent messages, a name of at most
 * 100 characters, a list of records even if it is empty. Lowering one here without the other would
 * make freshly stored maps unreadable. Each record must carry the id of the conversation that
 * holds it.
 */
const conversation = v.pipe(
  v.object({
    dialogId: v.pipe(v.number(), v.safeInteger()),
    dialog: text(100),
    type: text(24),
    status: v.picklist(memoryStatuses),
    unreadable: count,
    recentMessages: v.pipe(v.array(v.unknown()), v.length(0)),
    lastSeenAt: v.optional(time),
    previewSignature: v.optional(text(32)),
    memoryRecords: list(record, 2000),
  }),
  v.check(({ dialogId, memoryRecords }) =>
    memoryRecords.every((each) => each.dialogId === dialogId),
  ),
);

const cache = v.object({
  version: v.literal(1),
  sourceId: v.string(),
  savedDialogId: v.number(),
  updatedAt: v.pipe(v.number(), v.safeInteger()),
  conversations: v.pipe(
    list(conversation, 201),
    v.check((all) => isUnique(all, ({ dialogId }) => dialogId)),
    v.check((all) => all.reduce((sum, each) => sum + each.memoryRecords.length, 0) <= MOST_RECORDS),
  ),
  boards: v.optional(boardList),
  voiceMemories: v.optional(voiceList),
  voiceIndexTruncated: v.optional(v.boolean()),
});

/** Whatever selection it was stored for; null for anything that was not. */
export function openMemoryGraphCache(stored: string): MemoryGraphCache | null {
  // Checked before parsing, so that an overlong text costs no work.
  if (stored === '' || stored.length > LONGEST_CACHE) return null;
  try {
    const value: unknown = JSON.parse(stored);
    // As it was stored: a parsed copy would be without the fields that later versions add.
    return v.is(cache, value) ? (value as MemoryGraphCache) : null;
  } catch {
    return null;
  }
}

/**
 * allowRemovedIds takes precedence: with it the number of conversations is not compared, whatever
 * allowAddedIds says.
 */
interface CacheExpectation {
  sourceId: string;
  savedDialogId: number;
  selectedIds: readonly number[];
  /** More conversations may have been selected since. */
  allowAddedIds?: boolean;
  /** Some may not be selected any more: they are left out, and the record counts as pruned. */
  allowRemovedIds?: boolean;
}

/** What was stored, or null for anything that was not stored for this selection. */
export function parseMemoryGraphCache(
  stored: string,
  expected: CacheExpectation,
): (MemoryGraphCache & { pruned?: true }) | null {
  const { sourceId, savedDialogId, selectedIds, allowAddedIds, allowRemovedIds } = expected;
  const found = openMemoryGraphCache(stored);
  // Also covers a text that could not be opened: sourceId is then undefined, which equals no
  // string.
  if (found?.sourceId !== sourceId || found.savedDialogId !== savedDialogId) return null;
  const selected = new Set(selectedIds);
  const isSelected = ({ dialogId }: { dialogId: number }) => selected.has(dialogId);
  const { conversations, voiceMemories = [] } = found;
  // Voice notes count too: one that belongs to an unselected conversation is enough to make the
  // record not whole. Boards belong to no conversation and are not looked at.
  const isWhole = conversations.every(isSelected) && voiceMemories.every(isSelected);
  if (allowRemovedIds) {
    if (isWhole) return found;
    return {
      ...found,
      conversations: conversations.filter(isSelected),
      voiceMemories: voiceMemories.filter(isSelected),
      pruned: true,
    };
  }
  // Ids are unique by now and all of them selected, so equal counts mean equal sets. With 7 and 8
  // stored and 7, 8 and 9 selected, 2 <= 3 passes with allowAddedIds, and 2 === 3 fails without
  // it.
  const isRightCount = allowAddedIds
    ? conversations.length <= selected.size
    : conversations.length === selected.size;
  return isWhole && isRightCount ? found : null;
}

type Kept = Pick<MemoryInputs, 'sourceId' | 'savedDialogId'> & {
  conversations: readonly ConversationMemory[];
} & Partial<Pick<MemoryInputs, 'boards' | 'voiceMemories' | 'voiceIndexTruncated'>>;

/**
 * Only conversations are cut to size here. Boards and voice notes are written as given, and a
 * single list beyond its limit makes the whole text null when it is read, so they have to fit
 * beforehand.
 */
export function serializeMemoryGraphCache(kept: Kept, updatedAt = Date.now()): string {
  const { sourceId, savedDialogId, conversations } = kept;
  const { boards = [], voiceMemories = [], voiceIndexTruncated = false } = kept;
  return JSON.stringify({
    version: 1,
    sourceId,
    savedDialogId,
    updatedAt,
    conversations: compactConversationMemory(conversations),
    boards,
    voiceMemories,
    voiceIndexTruncated,
  });
}
