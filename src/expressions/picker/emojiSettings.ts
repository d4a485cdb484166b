/*
 * Keeps the recently used emoji and the skin tone in storage. Whatever is read back is checked
 * first, so missing or damaged values turn into an empty list or tone 0.
 */
import { safeStorage } from '@/lib/storage';

const RECENTS_KEY = 'osmire.emoji.recents';
const TONE_KEY = 'osmire.emoji.tone';
const MAX_RECENTS = 40;

export function readStoredList(key: string): unknown[] {
  try {
    const stored: unknown = JSON.parse(safeStorage.get(key) ?? '[]');
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

/** The emoji used last, without those that `isEmoji` does not know. */
export function readEmojiRecents(isEmoji: (text: string) => boolean): string[] {
  return readStoredList(RECENTS_KEY)
    .filter((emoji): emoji is string => typeof emoji === 'string' && isEmoji(emoji))
    .slice(0, MAX_RECENTS);
}

/**
 * Moves an emoji that is already listed to the front: recording 👋 over [☕, 👋] stores [👋, ☕]. A
 * 41st entry pushes out the oldest.
 */
export function recordEmojiRecent(emoji: string): void {
  const others = readStoredList(RECENTS_KEY).filter((stored) => stored !== emoji);
  safeStorage.set(RECENTS_KEY, JSON.stringify([emoji, ...others].slice(0, MAX_RECENTS)));
}

/** From 0 (the default yellow) to 5 (dark). */
export function readSkinTone(): number {
  const stored = safeStorage.get(TONE_KEY) ?? '';
  return /^[0-5]$/.test(stored) ? Number(stored) : 0;
}

export function saveSkinTone(tone: number): void {
  safeStorage.set(TONE_KEY, `${tone}`);
}
