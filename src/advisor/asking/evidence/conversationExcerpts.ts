import { addressOf } from '@/advisor/memory/graph/evidenceAddress';
import type { MemoryEvidence } from '@/advisor/memory/graph/memoryGraph';
import type { ConversationMemory } from '@/advisor/memory/sources/conversationMemory';
import { hidePrivate } from '@/ai/redaction';
import { cutWords } from './cutWords';

const LONGEST_TEXT = 800;

/** A quoted message. Whoever shortens it leaves its source whole, or nobody can look it up. */
export interface ContextLine {
  words: string;
  /** Empty for what stands nowhere. */
  source: string;
}

export interface ConversationExcerpts
  extends Pick<
    ConversationMemory,
    'dialogId' | 'dialog' | 'type' | 'status' | 'unreadable' | 'historyTruncated'
  > {
  /** Oldest first. */
  lines: ContextLine[];
}

/** In the one form that passes the masks; null for what is no time. */
export function timestamp(time: string | null): string | null {
  const date = new Date(time ?? '');
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}

/**
 * As much of a text as there is room for. A secret that is cut in two would not be recognised, so none is left. All else
 * is hidden as it leaves, which can put it back.
 */
export const wordsWithoutSecrets = (text: string, length: number): string => {
  const hide = (found: string, label: string) => (label === '[SECRET]' ? label : found);
  return cutWords(hidePrivate(text, hide).trim(), length);
};

function lineOf(item: MemoryEvidence): ContextLine {
  const time = timestamp(item.createdAt);
  const when = time === null ? '' : `[${time}] `;
  return {
    words: `${when}${item.sender}: ${wordsWithoutSecrets(item.text, LONGEST_TEXT)}`,
    source: item.messageId === null ? '' : ` [source: ${addressOf(item)}]`,
  };
}

/** The evidence of each conversation, as lines that name their source. */
export function evidenceToConversations(
  conversations: readonly ConversationMemory[],
  evidence: readonly MemoryEvidence[],
): ConversationExcerpts[] {
  return conversations.map((conversation) => {
    const { dialogId, dialog, type, status, unreadable, historyTruncated } = conversation;
    const lines = evidence
      .filter((item) => item.dialogId === dialogId && item.boardId === undefined)
      .sort((a, b) => (a.createdAt ?? '').localeCompare(b.createdAt ?? ''))
      .map(lineOf);
    return { dialogId, dialog, type, status, unreadable, historyTruncated, lines };
  });
}
