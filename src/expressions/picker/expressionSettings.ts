/*
 * Remembers the last tab, the recently sent expressions and the favorites in storage. Each list is
 * kept newest first and cut to its limit on reading as well as writing, and entries of the wrong
 * shape are dropped when read. Writers read the stored list, change it and store it whole.
 */
import { type ExpressionKind, isExpressionKind } from '@/contract/expressions';
import { isRecord } from '@/lib/isRecord';
import { safeStorage } from '@/lib/storage';
import { readStoredList } from './emojiSettings';
import { type ExpressionTabTexts, emojiTab, expressionTabs } from './expressionTabs';

const TAB_KEY = 'osmire.expression.tab';
const RECENTS_KEY = 'osmire.expression.recents';
const FAVORITES_KEY = 'osmire.expression.favorites';
const MAX_RECENTS = 24;
const MAX_FAVORITES = 80;

/** An expression that was sent: one of the device's own by its `id`, a built-in one by its `emoji`. */
export interface ExpressionRecent {
  id?: string;
  emoji?: string;
  kind: ExpressionKind;
  name: string;
  usedAt: number;
}

/**
 * An absent or unknown id gives the emoji tab. The result is an object from `expressionTabs`
 * itself, so it can be compared by identity.
 */
export function readExpressionTab(): ExpressionTabTexts {
  const stored = safeStorage.get(TAB_KEY);
  return expressionTabs.find(({ id }) => id === stored) ?? emojiTab;
}

export function saveExpressionTab({ id }: ExpressionTabTexts): void {
  safeStorage.set(TAB_KEY, id);
}

/**
 * An entry needs a known kind and an id or an emoji, because `recentKey` builds its key from
 * these.
 */
function isRecent(entry: unknown): entry is ExpressionRecent {
  if (!isRecord(entry) || !isExpressionKind(entry.kind)) return false;
  return typeof entry.id === 'string' || typeof entry.emoji === 'string';
}

/** The key of the item that the entry stands for. */
export const recentKey = ({ id, emoji, kind }: Omit<ExpressionRecent, 'name' | 'usedAt'>) =>
  id ?? `${kind}:${emoji}`;

export function readExpressionRecents(): ExpressionRecent[] {
  return readStoredList(RECENTS_KEY).filter(isRecent).slice(0, MAX_RECENTS);
}

export function recordExpressionRecent(entry: Omit<ExpressionRecent, 'usedAt'>): void {
  // Drops the earlier entry for the same expression. A sticker 🔥 and a GIF 🔥 have the keys
  // `sticker:🔥` and `gif:🔥`, so both stay.
  const others = readExpressionRecents().filter(
    (stored) => stored.kind !== entry.kind || recentKey(stored) !== recentKey(entry),
  );
  const recents = [{ ...entry, usedAt: Date.now() }, ...others].slice(0, MAX_RECENTS);
  safeStorage.set(RECENTS_KEY, JSON.stringify(recents));
}

export function readExpressionFavorites(): string[] {
  return readStoredList(FAVORITES_KEY)
    .filter((key): key is string => typeof key === 'string')
    .slice(0, MAX_FAVORITES);
}

/** Gives the new list, also when the device could not store it. */
export function toggleExpressionFavorite(key: string): string[] {
  const favorites = readExpressionFavorites();
  // A favorite is removed, anything else goes to the front; with 80 stored, adding one drops the
  // last.
  const next = favorites.includes(key)
    ? favorites.filter((stored) => stored !== key)
    : [key, ...favorites].slice(0, MAX_FAVORITES);
  safeStorage.set(FAVORITES_KEY, JSON.stringify(next));
  return next;
}
