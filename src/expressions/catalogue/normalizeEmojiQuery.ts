/** The form in which searches and the names they look through are compared. */
export function normalizeEmojiQuery(query: string): string {
  return query
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[\u064a\u0649]/g, '\u06cc')
    .replaceAll('\u0643', '\u06a9')
    .replace(/[\u200c\u200f]/g, ' ')
    .trim();
}
