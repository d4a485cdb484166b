import type { MessageType } from '@/contract/messages';
import { text } from '@/i18n/text';
import { localDigits, translate } from '@/i18n/translate';

const byteUnits = [
  text('{0} B'),
  text('{0} KB'),
  text('{0} MB'),
  text('{0} GB'),
  text('{0} TB'),
] as const;

export function formatBytes(count: number | null | undefined): string {
  if (!count || count < 0) return translate(byteUnits[0], [0]);
  // The binary logarithm is exact at powers of two, where a quotient of natural ones is not.
  const index = Math.max(0, Math.min(byteUnits.length - 1, Math.floor(Math.log2(count) / 10)));
  const value = count / 1024 ** index;
  const isWhole = index === 0 || value >= 100;
  const digits = isWhole ? String(Math.round(value)) : (Math.round(value * 10) / 10).toFixed(1);
  return translate(byteUnits[index] ?? byteUnits[0], [localDigits(digits)]);
}

/** Whole characters, so that an emoji in a name is not cut in half. */
export const firstCharacters = (word: string, count: number) => [...word].slice(0, count).join('');

/** Letters that stand for a name. Persian ones join, and two of them can make the rudest of words: one is enough. */
export function nameSign(letters: string): string {
  const first = firstCharacters(letters, 1);
  return /\p{Script=Arabic}/u.test(first) ? first : letters.toUpperCase();
}

export function initials(name: string | null | undefined, fallback = '?'): string {
  const [first, ...others] = name?.trim().split(/\s+/) ?? [];
  if (!first) return fallback;
  const last = others.at(-1);
  return nameSign(
    last === undefined
      ? firstCharacters(first, 2)
      : firstCharacters(first, 1) + firstCharacters(last, 1),
  );
}

/** The hue of a name: the same on every device. */
export function nameHue(name: string): number {
  let hash = 0;
  for (let i = 0; i < name.length; i += 1) hash = (Math.imul(hash, 31) + name.charCodeAt(i)) | 0;
  return Math.abs(hash) % 360;
}

export interface NamedUser {
  contactName?: string | null;
  displayName?: string | null;
  username?: string | null;
}

/** Marks that turn around what follows them: a name needs none, and could lead out of its own place with them. */
const directionMarks = /[\u202a-\u202e\u2066-\u2069]/g;
const visibleCharacter = /[^\s\u2800\p{Default_Ignorable_Code_Point}]/u;

/** A name that somebody has chosen, as others may see it; empty when there is nothing to see. */
export function shownName(name: string | null | undefined): string {
  const shown = name?.replace(directionMarks, '') ?? '';
  return visibleCharacter.test(shown) ? shown : '';
}

export function displayNameOf({ contactName, displayName, username }: NamedUser): string {
  return shownName(contactName) || shownName(displayName) || username || 'Unknown';
}

const mediaLabels: Partial<Record<MessageType, string>> = {
  image: '📷 Photo',
  video: '🎬 Video',
  audio: '🎵 Audio',
  voice: '🎤 Voice message',
  video_message: '📹 Video message',
  file: '📎 File',
  call: '📹 Room',
};

export function mediaTypeLabel(type: MessageType): string {
  return mediaLabels[type] ?? '';
}
