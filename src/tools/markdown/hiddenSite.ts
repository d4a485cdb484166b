import { hasRightToLeft } from '@/lib/texts';

/** Marks of formatting, and what nobody sees: letters without a form, and blanks as thin as a hair. */
const unseen = /[*~`\\|=\u2000-\u200a\u202f\u205f\p{Default_Ignorable_Code_Point}]|\b_|_\b/gu;
/** What looks like a point in an address. */
const points = /[\u3002\ua4f8\ua60e\u0701\u0702\u06d4\u{10a50}]/gu;
/** These also stand between words, as in "Milk · eggs", and in numbers: only within a word do they pass for a point. */
const pointsInWords =
  /(?<=[\p{L}\p{M}\p{N}])(?:[\u00b7\u066b\u2022\u2027\u2219\u22c5\ua78f]|\[\.\])(?=[\p{L}\p{M}\p{N}])/gu;
/** Blanks that leave an address readable. Before a small letter, a point ends no sentence. */
const loose = /(?<!\s)\s+(?=\.)|(?<=\.)\s+(?=\p{Ll})/gu;
/** Signs that turn what follows around, or around others. */
const turning = /[\u061c\u200f\u202a-\u202e\u2066-\u2069]/;
const hostLetters = /[\p{L}\p{M}\p{N}_.-]+/gu;
/** Behind its beginning, any name is a site: "https://intranet". What stands before an @ is none. */
const fullAddress = /https?:\/\/(?:[^/?#\s]*@)?([\p{L}\p{M}\p{N}_.-]+|\[[\da-f:.]+\])\S*/giu;
const hasEnding = /[^.]\.+\p{L}[\p{L}\p{M}]/u;
const isNumeric = /^(?:\d{1,3}\.){3}\d{1,3}$/;

const hostOf = (address: string) => new URL(address).hostname.replace(/^www\./, '');

/**
 * What looks like a site in the words: the first one of each, since the rest is its path. Where writing runs both ways,
 * any of them may be the first that people see.
 */
function sitesIn(words: string): string[] {
  const turns = turning.test(words);
  // Wide letters and their points open the same site.
  const read = words
    .normalize('NFKC')
    .replace(points, '.')
    .replace(unseen, '')
    .replace(pointsInWords, '.')
    .replace(loose, '');
  return read.split(/\s+/).flatMap((word) => {
    const names = (word.match(hostLetters) ?? []).map((name) => name.replace(/^[.-]+/, ''));
    const sites = names.filter((name) => hasEnding.test(name) || isNumeric.test(name));
    const written = [...word.matchAll(fullAddress)].map(([, name = '']) => name);
    const seen = turns || hasRightToLeft(word) ? sites : sites.slice(0, 1);
    return [...written, ...seen];
  });
}

function belongsTo(site: string, name: string): boolean {
  const address = `https://${name.replace(/(?<![.-])[.-]+$/, '')}`;
  // "docs.bank.example" belongs to "bank.example".
  return URL.canParse(address) && `.${site}`.endsWith(`.${hostOf(address)}`);
}

/** Whether the words name no other site. */
const isNamed = (site: string, words: string) =>
  sitesIn(words).every((name) => belongsTo(site, name));

/** Whoever gets the letter. */
function hiddenMailbox(words: string, mailbox: string): string | null {
  const site = mailbox.split('@').at(-1) ?? '';
  return words.includes(mailbox) || isNamed(site, words) ? null : mailbox;
}

/**
 * The site or mailbox that a link opens, when its words name another one anywhere: people go by the words. In
 * "bank.example@evil.example", only what follows the @ is a site.
 */
export function hiddenSite(words: string, href: string): string | null {
  const mailbox = /^mailto:([^?]+)/.exec(href)?.[1];
  if (mailbox !== undefined) return hiddenMailbox(words, mailbox);
  if (!/^https?:/.test(href)) return null;
  const site = hostOf(href);
  return isNamed(site, words) ? null : site;
}
