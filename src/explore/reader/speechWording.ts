/*
 * Reduces a failed reading to a code, and a code to a sentence for the person.
 */
import { isApiError } from '@/api/errors';
import { translate } from '@/i18n/translate';

export function speechErrorCode(failure: unknown): string {
  const code = isApiError(failure) ? failure.serverCode : null;
  const message = failure instanceof Error ? failure.message : '';
  // Empty strings fall through as well, so the result is never empty.
  return code || message || 'EXPLORE_TTS_UNAVAILABLE';
}

export function describeSpeechError(code: string): string {
  // The first match wins, so a code that contains both BUSY and 503 is told as busy.
  if (/RATE_LIMIT|BUSY|429/.test(code)) {
    return translate('Voice is busy. Try again in a moment.');
  }
  if (/UNAUTHORIZED|401/.test(code)) return translate('Please sign in again.');
  if (code.includes('PLAYBACK')) {
    return translate('The browser blocked playback. Tap the button again.');
  }
  if (/DISABLED|UNAVAILABLE|503|UPSTREAM|TIMEOUT/.test(code)) {
    return translate('Read aloud is unavailable right now.');
  }
  return translate('Could not read this story. Try again.');
}
