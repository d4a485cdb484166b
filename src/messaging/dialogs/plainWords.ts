import { securityLevels } from '@/crypto/securityLevels';
import { translate } from '@/i18n/translate';
import { textDirection } from '@/lib/texts';
import { previewWords } from './previewWords';

const marks = { ltr: '\u200e', rtl: '\u200f' };

/** A message that came without encryption, in one line that says so: anybody's name may stand above it. */
export function plainWords(text: string): string {
  const words = previewWords(text);
  // The line runs as the words do. It would run as the note does, and show their end where it is cut.
  const direction = textDirection(words);
  const mark = direction ? marks[direction] : '';
  return `${mark}${translate(securityLevels.off.short)} · ${words}`;
}
