import type { DialogDetail, DialogSummary } from '@/contract/dialogs';
import { translate } from '@/i18n/translate';
import { isRecordedIn, mayBePlain } from '@/messaging/guards/placement';
import { displayNameOf, mediaTypeLabel, shownName } from '@/ui/format';
import { plainWords } from './plainWords';

/** How a conversation is shown; the peer's fields are null unless it is a direct one. */
interface DialogDisplayInfo {
  name: string;
  avatarUrl: string | null;
  isGroup: boolean;
  peerId: number | null;
  peerPublicKey: string | null;
  peerPqPublicKey: string | null;
}

type DisplayedDialog = Pick<DialogSummary, 'savedMessages' | 'type'> &
  Partial<Pick<DialogSummary, 'title' | 'avatarUrl'>> & {
    participant: Partial<
      NonNullable<DialogSummary['participant'] | DialogDetail['participant']>
    > | null;
  };

/** Saved Messages is where the assistant answers, and bears its name. */
export const assistantName = () => translate('Osmire Assistant');

export const assistantSubtitle = () => translate('AI · Bots · Reminders · Calendar');

/** Everything that a search for Saved Messages may type. */
export function savedMessagesSearchText(): string {
  return [assistantName(), assistantSubtitle(), translate('Saved Messages')].join(' ');
}

export function getDialogDisplayInfo(dialog: DisplayedDialog): DialogDisplayInfo {
  const { savedMessages, type = 'direct', participant, title, avatarUrl = null } = dialog;
  if (savedMessages || (type === 'direct' && participant)) {
    return {
      name: savedMessages ? assistantName() : displayNameOf(participant ?? {}),
      avatarUrl: savedMessages ? null : (participant?.avatarUrl ?? null),
      isGroup: false,
      peerId: participant?.id ?? null,
      peerPublicKey: participant?.publicKey ?? null,
      peerPqPublicKey: participant?.pqPublicKey ?? null,
    };
  }
  return {
    name: shownName(title) || (type === 'channel' ? translate('Channel') : translate('Group')),
    avatarUrl,
    isGroup: true,
    peerId: null,
    peerPublicKey: null,
    peerPqPublicKey: null,
  };
}

type Shown = Pick<DialogSummary, 'type' | 'lastMessage'>;

/** Whether the server itself has left the last message: it came from nobody's device. */
export function endsWithRecording({ type, lastMessage }: Shown): boolean {
  return lastMessage !== null && isRecordedIn(type, { ...lastMessage, id: lastMessage._id ?? 1 });
}

export function dialogPreviewText(
  dialog: Pick<DialogSummary, 'savedMessages' | 'lastMessage' | 'type'>,
): string {
  const { savedMessages, lastMessage } = dialog;
  if (lastMessage === null) {
    return savedMessages ? assistantSubtitle() : translate('No messages yet');
  }
  const { type, content, createdAt, e2eeEncrypted } = lastMessage;
  if (endsWithRecording(dialog)) return translate('🎤 Room recording');
  // Rooms are for many; two people call each other.
  if (type === 'call' && (dialog.type ?? 'direct') === 'direct') return `📞 ${translate('Call')}`;
  if (type !== 'text') return translate(mediaTypeLabel(type)) || translate('Attachment');
  if (e2eeEncrypted || !mayBePlain(dialog.type, createdAt)) return translate('Encrypted message');
  return dialog.type === 'channel' ? content : plainWords(content);
}
