/*
 * Connects the together hub to one conversation. The address says which place is shown and takes
 * the hub's navigation and closing, while the two functions here let the hub post an item as a
 * message and lead to a message in the list.
 */
import type { DialogDetail } from '@/contract/dialogs';
import type { TogetherKind } from '@/contract/together';
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { translate } from '@/i18n/translate';
import { sendTextMessage } from '@/messaging/send/sendText';
import { TogetherHub } from '@/tools/together/hub/TogetherHub';
import { togetherKinds } from '@/tools/together/togetherKinds';
import { toast } from '@/ui/overlays/toast';
import type { TogetherAddress } from './useTogetherAddress';

interface TogetherPanelProps {
  detail: DialogDetail;
  address: TogetherAddress;
}

/** Joins the hub to the conversation: its keys, its messages, its address. */
export function TogetherPanel({ detail, address }: TogetherPanelProps) {
  const { dialogId, type, participant } = detail;
  // One object for the hub and for sending, so both mean the same peer. Its peer fields are
  // undefined where the conversation has no participant.
  const conversation = {
    dialogId,
    dialogType: type,
    peerUserId: participant?.id,
    peerPublicKey: participant?.publicKey,
    peerPqPublicKey: participant?.pqPublicKey,
  };

  // The message shows the translated title of the kind, while the payload carries the id of the
  // item. The promise tells the hub how the sending went.
  function post(kind: TogetherKind, itemId: string): Promise<boolean> {
    const title = togetherKinds.find((each) => each.kind === kind)?.title ?? '';
    return sendTextMessage({
      ...conversation,
      text: translate(title),
      payload: { v: 1, kind: 'chat_together', itemId },
    });
  }

  async function showMessage(messageId: number) {
    // The jump answers whether it reached the message; the notice appears only when it did not.
    if (await jumpToMessage(messageId, dialogId)) return;
    toast.info('That message is no longer in this chat.');
  }

  return (
    <TogetherHub
      place={address.place}
      conversation={conversation}
      seed={address.seed}
      onNavigate={address.navigate}
      onClose={address.close}
      onPost={post}
      onShowMessage={(messageId) => void showMessage(messageId)}
    />
  );
}
