/** Persian letters have twins on Arabic keyboards, and joiners that many people leave out. */
export function plain(text: string): string {
  return text
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[يى]/g, 'ی')
    .replaceAll('ك', 'ک')
    .replace(/[\u200c\u200d]/g, '');
}

/** Names and numbers that the device has replaced; they go back unchanged. */
const ENTITY = /\[ENTITY_0x[0-9a-f]{32}\]/gi;

export function isPersian(text: string): boolean {
  const letters = text.replace(ENTITY, '');
  const persian = letters.match(/[\u0600-\u06ff]/g)?.length ?? 0;
  return persian > (letters.match(/[a-z]/gi)?.length ?? 0);
}

/** Chooses between the English and the Persian form of what the assistant says. */
export type Say = (english: string, persian: string) => string;

export const sayIn =
  (persian: boolean): Say =>
  (english, inPersian) =>
    persian ? inPersian : english;

export function numeral(value: number, persian: boolean): string {
  return value.toLocaleString(persian ? 'fa-IR' : 'en-US');
}

const STOP_WORDS = new Set(
  (
    'what when where who which about from that this were have has had did does do the and for our was are can ' +
    'how find with will is it to we me my of in on at an you your please show tell any there be or if ' +
    'چی چه کی کجا چرا را در از به برای که این آن است هست شد بود ما من تو با درباره لطفا و یا همه'
  ).split(' '),
);

function words(text: string): string[] {
  return plain(text).match(/\[entity_0x[0-9a-f]{32}\]|[\p{L}\p{M}\p{N}]+/gu) ?? [];
}

export function keywordsOf(text: string): string[] {
  return [...new Set(words(text).filter((word) => word.length > 1 && !STOP_WORDS.has(word)))];
}

/** "tickets" and "ticket", "کلیدها" and "کلید". */
function sameStem(a: string, b: string): boolean {
  if (a === b) return true;
  const [short, long] = a.length < b.length ? [a, b] : [b, a];
  const stem = short.slice(0, Math.max(3, short.length - 1));
  return short.length >= 3 && long.length - short.length <= 4 && long.startsWith(stem);
}

export function countHits(text: string, keywords: readonly string[]): number {
  const found = words(text);
  return keywords.filter((keyword) => found.some((word) => sameStem(word, keyword))).length;
}

export const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

/** How much longer an entity is than most of what it stands for. */
const ENTITY_EXCESS = 35;

/** Cut after a word, and never inside an entity. */
export function shorten(text: string, most: number): string {
  const line = oneLine(text);
  const longest = most + ENTITY_EXCESS * (line.match(ENTITY)?.length ?? 0);
  if (line.length <= longest) return line;
  const cut = line.slice(0, longest - 1).replace(/\[[^\]]*$/, '');
  const end = cut.lastIndexOf(' ');
  return `${(end > longest / 2 ? cut.slice(0, end) : cut).trimEnd()}…`;
}

export function sentencesOf(text: string): string[] {
  return text
    .split(/(?<=[.!?؟…])\s+|\n+/)
    .map(oneLine)
    .filter((sentence) => /[\p{L}\p{N}]/u.test(sentence));
}

export const firstSentence = (text: string) => sentencesOf(text)[0] ?? oneLine(text);
