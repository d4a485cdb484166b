import type { MemoryNodeKind } from './nodeKinds';

/** What one's own conversations, notes, reminders, boards and voice notes hold, and how it hangs together. */
export interface MemoryGraph {
  readonly nodes: readonly MemoryNode[];
  /** Either end may be missing among the nodes: whoever follows an edge passes over such ones. */
  readonly edges: readonly MemoryEdge[];
  readonly evidence: readonly MemoryEvidence[];
  readonly coverage: MemoryCoverage;
}

export interface MemoryNode {
  /** The same in every graph for as long as its source is there. */
  id: string;
  kind: MemoryNodeKind;
  /** As it was first written; `nodeDisplayLabel` makes the short one that is shown. */
  label: string;
  evidenceIds: string[];
  dialogIds: number[];
  /** How often it came up. */
  weight: number;
}

export interface MemoryEdge {
  from: string;
  to: string;
  relation: string;
}

export type EvidenceOrigin =
  | 'message'
  | 'saved'
  | 'note'
  | 'reminder'
  | 'board'
  | 'board_card'
  | 'board_comment'
  | 'board_activity'
  | 'minutes'
  | 'transcript';

/** Something that can be quoted. */
export interface MemoryEvidence {
  id: string;
  /** Null for notes, boards, and reminders of no conversation. */
  dialogId: number | null;
  /** The name of its source. */
  dialog: string;
  messageId: number | null;
  sender: string;
  /** Of the sender of a message. */
  username?: string | undefined;
  text: string;
  createdAt: string | null;
  origin: EvidenceOrigin;
  boardId?: string;
  cardId?: string;
  /** Of a card, in ISO 8601: noon in UTC, which is the same day nearly everywhere. */
  dueAt?: string;
  /** Of a card. */
  isDone?: boolean;
}

/** What a graph was made of, in numbers. */
export interface MemoryCoverage {
  sources: number;
  readable: number;
  partial: number;
  messages: number;
  omitted: number;
  truncated: number;
  boards: number;
  boardCards: number;
  voiceResults: number;
  voiceTruncated: number;
}
