/*
 * Decides whether a password is acceptable and how strong to call it. Length alone settles the
 * first; the mix of characters only raises the score.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/**
 * The numbers in this text must change together with `SHORTEST` and `LONGEST`.
 */
export const passwordRuleText = text('Use a password with 9–128 characters. Spaces are allowed.');

const SHORTEST = 9;
const LONGEST = 128;

/** Counts as people do: an emoji is one character. */
function characterCount(password: string): number {
  return [...password].length;
}

export function isValidPassword(password: string): boolean {
  const length = characterCount(password);
  return length >= SHORTEST && length <= LONGEST;
}

interface PasswordStrength {
  score: 0 | 1 | 2 | 3 | 4;
  label: string;
}

/**
 * The score is the index, so the order matters.
 */
const strengthLabels = [
  text('Too short'),
  text('Weak'),
  text('Fair'),
  text('Good'),
  text('Strong'),
] as const;

/**
 * `Abcdefghi1!` scores 3: one for its 11 characters, one for both cases, one for a digit with a
 * mark.
 */
export function passwordStrength(password: string): PasswordStrength {
  const length = characterCount(password);
  let score = 0;
  if (length >= SHORTEST) {
    score = 1;
    if (length >= 20) score += 1;
    if (/[a-z]/.test(password) && /[A-Z]/.test(password)) score += 1;
    if (/[0-9]/.test(password) && /[^a-zA-Z0-9]/.test(password)) score += 1;
  }
  return {
    score: score as PasswordStrength['score'],
    label: translate(strengthLabels[score] ?? ''),
  };
}
