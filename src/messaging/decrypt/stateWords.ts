import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import type { DisplayState } from './displayResult';

/** Why a message cannot be read, and what can be done about it. */
export const stateWords: Partial<Record<DisplayState, string>> = {
  'identity-change': text('Security code changed — confirm the new code above'),
  'awaiting-key': text('Waiting for the sender’s encryption key'),
  'before-joining': text('Sent before you joined'),
  locked: text('Encrypted — unlock to read'),
  'stale-epoch': text('Sent before their security code changed'),
  unavailable: text('This older message is unavailable on this device'),
  failed: text('Can’t decrypt this message'),
};

/** The same of a file without its keys. Only where these are locked, it is told `whenLocked`. */
export function closedFileWords(state: DisplayState, whenLocked: string): string {
  return translate((state !== 'locked' && stateWords[state]) || whenLocked);
}
