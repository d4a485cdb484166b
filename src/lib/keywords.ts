/** Texts in this form are alike whatever keyboard they were typed on. */
export const comparable = (text: string): string => text.normalize('NFKC').toLowerCase();

/** The words of a text that say something, each once, in their order. */
export function keywordsOf(text: string, ignored: ReadonlySet<string>, shortest = 2): string[] {
  const words = comparable(text).match(/[\p{L}\p{N}]+/gu) ?? [];
  return [...new Set(words)].filter((word) => word.length >= shortest && !ignored.has(word));
}
