/*
 * Defines the rows of the three kinds of shared items and the one table that holds them. The kind
 * field tells them apart, and saveItem and requireItem are the common ways in and out. Items
 * disappear with their conversation or their creator, through the hooks registered at the end.
 */
import type {
  AgreementOption,
  MemoryCategoryId,
  PrivateHint,
  SealedTogetherPayload,
  StoredAgreementAnswer,
  TogetherStatus,
  UnlockRule,
} from '../../../src/contract/together.ts';
import { Refusal } from '../../http.ts';
import { requireMembership, whenDialogDeleted } from '../../rows/conversations.ts';
import { whenAccountDeleted } from '../../rows/users.ts';
import { defineTable, type Index } from '../../tables.ts';
import type { World } from '../../world.ts';

interface CommonFields {
  id: string;
  /** Rises with every item. */
  place: number;
  status: TogetherStatus;
  dialogId: number;
  creatorId: number;
  createdAt: string;
  /**
   * Sent by the client. createItem looks it up together with the creator and the conversation to
   * recognise a repeated request.
   */
  operationId: string;
}

export interface MemoryRow extends CommonFields {
  kind: 'memory';
  category: MemoryCategoryId;
  sourceMessageId: number | null;
  payload: SealedTogetherPayload | null;
  approvals: { userId: number; at: string }[];
  removals: number[];
}

export interface AgreementRow extends CommonFields {
  kind: 'agreement';
  title: string;
  currency: string;
  options: AgreementOption[];
  /**
   * The invited members, among them the creator, as they stood when the agreement was made.
   */
  memberIds: number[];
  /** Of the conversation at that time. */
  membershipChangedAt: string | null;
  expiresAt: string;
  /** Nobody ever sees another member's. */
  answers: Record<number, StoredAgreementAnswer>;
  matches: string[];
  hints: Record<number, PrivateHint[]>;
}

export interface ConditionalRow extends CommonFields {
  kind: 'conditional';
  recipientId: number;
  rule: UnlockRule;
  ciphertext: string;
  iv: string;
  wrappedKey: SealedTogetherPayload;
}

export type TogetherRow = MemoryRow | AgreementRow | ConditionalRow;

export const togetherTable = defineTable<TogetherRow>('together');
const byDialog: Index<TogetherRow> = (item) => item.dialogId;

/** Oldest first. */
export function itemsOf(world: World, dialogId: number): readonly TogetherRow[] {
  return world.table(togetherTable).where(byDialog, dialogId);
}

/**
 * Replaces the whole row under its id, so callers pass a complete item, usually a spread copy with
 * changes. The type parameter keeps the exact kind for the caller.
 */
export function saveItem<Row extends TogetherRow>(world: World, item: Row): Row {
  world.table(togetherTable).set(item.id, item);
  return item;
}

export function requireItem(world: World, itemId: string, userId: number): TogetherRow {
  const item = world.table(togetherTable).get(itemId);
  if (item === undefined) throw new Refusal(404, 'This item is no longer available.');
  // Knowing an id is not enough: the user must also belong to the item's conversation.
  requireMembership(world, item.dialogId, userId);
  return item;
}

whenDialogDeleted((world, dialogId) => {
  world.table(togetherTable).deleteWhere((item) => item.dialogId === dialogId);
});

whenAccountDeleted((world, userId) => {
  const table = world.table(togetherTable);
  // Items the account created go entirely; in agreements of others it loses just its answer.
  table.deleteWhere((item) => item.creatorId === userId);
  for (const item of table.all()) {
    if (item.kind !== 'agreement' || item.answers[userId] === undefined) continue;
    // Takes the entry of this user out by destructuring, leaving the stored object itself
    // untouched.
    const { [userId]: _, ...answers } = item.answers;
    saveItem(world, { ...item, answers });
  }
});
