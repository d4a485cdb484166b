import { hexEncode, utf8Encode } from '@/lib/bytes';
import {
  normalizeTrainingText,
  scrubAllButPeople,
  scrubTrainingText,
  splitAtTags,
} from './scrubTrainingText';

const TAG_BYTES = 12;

/** For one preparation: whoever has the tags of two of them cannot tell that they mean the same person. */
export function drawPseudonymKey(): Promise<CryptoKey> {
  return crypto.subtle.generateKey({ name: 'HMAC', hash: 'SHA-256' }, false, ['sign']);
}

interface Terms {
  /** Addresses and numbers, and phrases with one in them. */
  secrets: string[];
  names: string[];
}

// Thousands of messages are prepared with the same list and key.
const knownTerms = new WeakMap<readonly string[], Terms>();
const knownTags = new WeakMap<CryptoKey, Map<string, string>>();

/** A full name comes before the first name alone, and so gets a tag of its own. */
function sortTerms(list: readonly string[]): Terms {
  let terms = knownTerms.get(list);
  if (terms === undefined) {
    const normalized = list.map((term) => normalizeTrainingText(term).trim()).filter(Boolean);
    const ordered = [...new Set(normalized)].sort((a, b) => b.length - a.length);
    const isSecret = (term: string) => scrubAllButPeople(term) !== term;
    terms = {
      secrets: ordered.filter(isSecret),
      names: ordered.filter((term) => !isSecret(term)),
    };
    knownTerms.set(list, terms);
  }
  return terms;
}

async function tagOf(term: string, key: CryptoKey): Promise<string> {
  const tags = knownTags.get(key) ?? new Map<string, string>();
  knownTags.set(key, tags);
  let tag = tags.get(term);
  if (tag === undefined) {
    const mac = new Uint8Array(await crypto.subtle.sign('HMAC', key, utf8Encode(term)));
    tag = `[ENTITY_${hexEncode(mac.subarray(0, TAG_BYTES)).toUpperCase()}]`;
    tags.set(term, tag);
  }
  return tag;
}

async function putTags(text: string, terms: readonly string[], key: CryptoKey): Promise<string> {
  let tagged = text;
  for (const term of terms) {
    if (!tagged.includes(term)) continue;
    const tag = await tagOf(term, key);
    tagged = splitAtTags(tagged)
      .map((part, place) => (place % 2 === 0 ? part.replaceAll(term, tag) : part))
      .join('');
  }
  return tagged;
}

/** The scrubbed text with a tag for each term of the list, which must not change afterwards. */
export async function pseudonymizeNames(
  text: string,
  terms: readonly string[],
  key: CryptoKey,
): Promise<string> {
  const { secrets, names } = sortTerms(terms);
  const listed = await putTags(normalizeTrainingText(text), secrets, key);
  // A name inside a password, a key or an address would cut it in two, and the rest would go out.
  const safe = scrubAllButPeople(listed);
  return scrubTrainingText(await putTags(safe, names, key));
}
