import { securityLevels } from '@/crypto/securityLevels';
import { translate } from '@/i18n/translate';
import { previewWords } from './previewWords';

const rightToLeft = /^\P{L}*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u;

/** A message that came without encryption, in one line that says so: anybody's name may stand above it. */
export function plainWords(text: string): string {
  const words = previewWords(text);
  // The line runs as the words do. It would run as the note does, and show their end where it is cut.
  const direction = rightToLeft.test(words) ? '\u200f' : '\u200e';
  return `${direction}${translate(securityLevels.off.short)} · ${words}`;
}
