import type { DialogDetail } from '@/contract/dialogs';
import { translate } from '@/i18n/translate';
import { assistantName } from '@/messaging/dialogs/dialogDisplay';
import { displayNameOf, shownName } from '@/ui/format';

export interface ConversationFacts {
  participant: DialogDetail['participant'];
  isDirect: boolean;
  isSaved: boolean;
  isGroup: boolean;
  /** A conversation of two people, of which the other one is known. */
  isWithPerson: boolean;
  canModerate: boolean;
  canPost: boolean;
  title: string;
}

/**
 * What follows from the details of a conversation; without them it counts as one of two people. Only the list knows the
 * `contactName` under which this account has saved the other one.
 */
export function describeConversation(
  detail: DialogDetail | undefined,
  isLoading: boolean,
  contactName?: string | null,
): ConversationFacts {
  const type = detail?.type ?? 'direct';
  const participant = detail?.participant ?? null;
  const isSaved = detail?.savedMessages ?? false;
  const isDirect = type === 'direct';
  const canModerate = !isDirect && (detail?.userRole === 'owner' || detail?.userRole === 'admin');

  const isAllowed = type !== 'channel' && detail?.myPermissions?.sendMessages !== false;

  function title(): string {
    if (isSaved) return assistantName();
    if (participant) return displayNameOf({ ...participant, contactName });
    const name = shownName(detail?.title);
    if (name) return name;
    if (isLoading) return translate('Loading…');
    return type === 'channel' ? translate('Channel') : translate('Conversation');
  }
  return {
    participant,
    isDirect,
    isSaved,
    isGroup: type === 'group',
    isWithPerson: isDirect && !isSaved && participant !== null,
    canModerate,
    canPost: isAllowed || canModerate,
    title: title(),
  };
}
