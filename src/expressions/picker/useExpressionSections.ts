/*
 * Sorts the expressions of one kind into what a picker tab lists: recents, favorites, featured
 * built-in items and the own items by pack. While a search is on, recents and favorites come back
 * empty, and the other two sections are filtered by it. All of it comes from one memo, so the
 * result keeps its identity until an input changes.
 */
import { useMemo } from 'react';
import type { ExpressionKind } from '@/contract/expressions';
import type { ExpressionItem } from '@/expressions/catalogue/expressionItem';
import { normalizeEmojiQuery } from '@/expressions/catalogue/normalizeEmojiQuery';
import { useEmojiCatalog } from '@/expressions/catalogue/useEmojiCatalog';
import { packNameOf } from '@/expressions/library/packs';
import { type ExpressionRecent, recentKey } from './expressionSettings';

const MAX_RECENTS_SHOWN = 16;

interface ExpressionPack {
  name: string;
  items: ExpressionItem[];
}

export interface ExpressionSectionsData {
  isSearching: boolean;
  recents: ExpressionItem[];
  favorites: ExpressionItem[];
  featured: ExpressionItem[];
  packs: ExpressionPack[];
}

interface Source {
  kind: ExpressionKind;
  search: string;
  builtIn: readonly ExpressionItem[];
  own: readonly ExpressionItem[];
  recents: readonly ExpressionRecent[];
  favorites: readonly string[];
}

/**
 * The search and the text of an item both go through here, so a zero-width non-joiner in either of
 * them cannot prevent a match.
 */
const searchText = (value: string) => normalizeEmojiQuery(value.replaceAll('\u200c', ''));

function groupByPack(items: readonly ExpressionItem[]): ExpressionPack[] {
  const packs = new Map<string, ExpressionItem[]>();
  for (const item of items) {
    if (!item.saved) continue;
    const name = packNameOf(item.saved);
    // A Map keeps the order of insertion, so a pack stands where its first item was met.
    packs.set(name, [...(packs.get(name) ?? []), item]);
  }
  return [...packs].map(([name, found]) => ({ name, items: found }));
}

/** What a tab lists, from top to bottom. */
export function useExpressionSections({
  kind,
  search,
  builtIn,
  own,
  recents,
  favorites,
}: Source): ExpressionSectionsData {
  // Until the catalogue is there, a search goes by the names alone.
  const searchEmoji = useEmojiCatalog()?.searchEmoji;
  return useMemo(() => {
    const wanted = searchText(search);
    const emoji = new Set(wanted ? searchEmoji?.(search) : []);
    const matches = (item: ExpressionItem) => {
      if (!wanted || (item.emoji && emoji.has(item.emoji))) return true;
      const pack = item.saved ? packNameOf(item.saved) : '';
      return searchText(`${item.name} ${item.emoji ?? ''} ${pack}`).includes(wanted);
    };
    const ofKind = (items: readonly ExpressionItem[]) => items.filter((item) => item.kind === kind);
    // If a built-in and an own item share a key, the own one wins, because the later entry
    // replaces the earlier one.
    const byKey = new Map(ofKind([...builtIn, ...own]).map((item) => [item.key, item]));
    // The order of the keys is kept, and a key without an item of this kind is dropped. Recents
    // are cut to 16 only afterwards, so dropped keys take up no places.
    const resolve = (keys: readonly string[]) => keys.flatMap((key) => byKey.get(key) ?? []);
    return {
      isSearching: wanted !== '',
      recents: wanted ? [] : resolve(recents.map(recentKey)).slice(0, MAX_RECENTS_SHOWN),
      favorites: wanted ? [] : resolve(favorites),
      featured: ofKind(builtIn).filter(matches),
      packs: groupByPack(ofKind(own).filter(matches)),
    };
  }, [kind, search, searchEmoji, builtIn, own, recents, favorites]);
}
