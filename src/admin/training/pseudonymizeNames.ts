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

// Thousands of messages are prepared with the same list and key.
const orderedTerms = new WeakMap<readonly string[], string[]>();
const knownTags = new WeakMap<CryptoKey, Map<string, string>>();

/** A full name comes before the first name alone, and so gets a tag of its own. */
function orderTerms(terms: readonly string[]): string[] {
  let ordered = orderedTerms.get(terms);
  if (ordered === undefined) {
    const normalized = terms.map((term) => normalizeTrainingText(term).trim()).filter(Boolean);
    ordered = [...new Set(normalized)].sort((a, b) => b.length - a.length);
    orderedTerms.set(terms, ordered);
  }
  return ordered;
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

/** The scrubbed text with a tag for each of the names. The list must not change afterwards. */
export async function pseudonymizeNames(
  text: string,
  terms: readonly string[],
  key: CryptoKey,
): Promise<string> {
  // A name inside a password, a key or an address would cut it in two, and the rest would go out.
  let tagged = scrubAllButPeople(normalizeTrainingText(text));
  for (const term of orderTerms(terms)) {
    if (!tagged.includes(term)) continue;
    const tag = await tagOf(term, key);
    tagged = splitAtTags(tagged)
      .map((part, place) => (place % 2 === 0 ? part.replaceAll(term, tag) : part))
      .join('');
  }
  return scrubTrainingText(tagged);
}
