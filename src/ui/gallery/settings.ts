/*
 * Writes query parameters into the appearance stores, so that an address can describe a whole
 * look.
 */
import type { StoreApi } from 'zustand';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { usePerfStore } from '@/appearance/perfStore';
import { useThemeStore } from '@/appearance/themeStore';

const stores: StoreApi<object>[] = [useThemeStore, usePerfStore, useEasyModeStore];

/**
 * Text that is no JSON stays text: `false` becomes a boolean and `24` a number, while `amoled`
 * fails to parse and is returned as it is.
 */
function readValue(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** `?mode=amoled&glass=false&accent={"h":24,"s":90,"l":60}`: every field of the appearance stores by its name. */
export function adoptSettings(settings: URLSearchParams): void {
  for (const [name, text] of settings) {
    for (const store of stores) {
      // Names that no store has, such as `view`, are passed over. `setState` merges, so the other
      // fields keep their values.
      if (name in store.getState()) store.setState({ [name]: readValue(text) });
    }
  }
}
