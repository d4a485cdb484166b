/*
 * Keeps the last used emoji in storage as a short list. Reading merges it with the defaults, and
 * remembering writes that merged list back, so defaults are stored too.
 */
import { safeStorage } from '@/lib/storage';

const STORAGE_KEY = 'osmire.recent-reactions';
const KEPT = 8;

export const defaultRecentReactions = ['👍', '❤️', '😂', '😮', '😢', '🔥', '🎉', '🙏'] as const;

function storedReactions(): string[] {
  try {
    const stored: unknown = JSON.parse(safeStorage.get(STORAGE_KEY) ?? '[]');
    return Array.isArray(stored) ? stored.filter((emoji) => typeof emoji === 'string') : [];
  } catch {
    return [];
  }
}

/** Newest first, filled up with the defaults. */
export function readRecentReactions(): string[] {
  return [...new Set([...storedReactions(), ...defaultRecentReactions])].slice(0, KEPT);
}

export function rememberRecentReaction(emoji: string): void {
  // A Set keeps the first occurrence, so an emoji already listed moves to the front instead of
  // standing twice.
  const recent = [...new Set([emoji, ...readRecentReactions()])].slice(0, KEPT);
  safeStorage.set(STORAGE_KEY, JSON.stringify(recent));
}
