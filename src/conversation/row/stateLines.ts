import type { ChatMessage } from '@/contract/messages';
import { text } from '@/i18n/text';
import type { DisplayState } from '@/messaging/decrypt/displayResult';
import { AlertIcon, type IconComponent, KeyIcon, TrashIcon } from '@/ui/icons';

type StateLine = [icon: IconComponent, text: string];

const stateLines: Partial<Record<DisplayState, StateLine>> = {
  'identity-change': [KeyIcon, text('Security code changed — confirm the new code above')],
  'awaiting-key': [KeyIcon, text('Waiting for the sender’s encryption key')],
  'before-joining': [KeyIcon, text('Sent before you joined')],
  locked: [KeyIcon, text('Encrypted — unlock to read')],
  'stale-epoch': [AlertIcon, text('Sent before their security code changed')],
  unavailable: [KeyIcon, text('This older message is unavailable on this device')],
  failed: [AlertIcon, text('Can’t decrypt this message')],
};

/** What stands in the place of a message that cannot be read. Files tell it themselves. */
export function stateLineOf(
  { isDeleted, type }: ChatMessage,
  state: DisplayState,
): StateLine | undefined {
  if (isDeleted) return [TrashIcon, text('This message was deleted')];
  return type === 'text' ? stateLines[state] : undefined;
}
