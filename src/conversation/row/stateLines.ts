import type { ChatMessage } from '@/contract/messages';
import { securityLevels } from '@/crypto/securityLevels';
import { text } from '@/i18n/text';
import type { DisplayState } from '@/messaging/decrypt/displayResult';
import { stateWords } from '@/messaging/decrypt/stateWords';
import { AlertIcon, type IconComponent, KeyIcon, TrashIcon } from '@/ui/icons';

type StateLine = [icon: IconComponent, text: string];

/** What stands in the place of a message that cannot be read. Files tell it themselves. */
export function stateLineOf(
  { isDeleted, type }: ChatMessage,
  state: DisplayState,
): StateLine | undefined {
  if (isDeleted) return [TrashIcon, text('This message was deleted')];
  const words = type === 'text' && stateWords[state];
  if (!words) return undefined;
  return [state === 'stale-epoch' || state === 'failed' ? AlertIcon : KeyIcon, words];
}

/** What plain words say of themselves where all others are sealed: anybody's name may stand above them. */
export function plainNoteOf(
  { isDeleted, type }: ChatMessage,
  state: DisplayState,
  isPrivate = false,
): string | undefined {
  // Calls are noted by the server.
  const isNoted = isPrivate && state === 'plain' && !isDeleted && type !== 'call';
  return isNoted ? securityLevels.off.short : undefined;
}
