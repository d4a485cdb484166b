import { useEffect, useState } from 'react';

type EmojiCatalogModule = typeof import('./emojiCatalog');

let loaded: EmojiCatalogModule | null = null;
let loading: Promise<EmojiCatalogModule> | null = null;

export function loadEmojiCatalog(): Promise<EmojiCatalogModule> {
  loading ??= import('./emojiCatalog').then(
    (module) => {
      loaded = module;
      return module;
    },
    (error: unknown) => {
      loading = null;
      throw error;
    },
  );
  return loading;
}

/** The catalogue, or null until it has come; from the second time on it is there at once. */
export function useEmojiCatalog(): EmojiCatalogModule | null {
  const [catalog, setCatalog] = useState(loaded);
  useEffect(() => {
    if (catalog !== null) return;
    let gone = false;
    loadEmojiCatalog().then(
      (module) => !gone && setCatalog(module),
      () => undefined,
    );
    return () => {
      gone = true;
    };
  }, [catalog]);
  return catalog;
}
