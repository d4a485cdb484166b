import type { KeyboardEvent } from 'react';

/**
 * Whether a key belongs to an input method, which turns several keys into one word. Some browsers report the Enter
 * that ends a word only by this code, after the word is closed.
 */
export const isComposing = ({ nativeEvent }: KeyboardEvent) =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229;
