/*
 * Shows one conversation as plain text while running the app's own hooks and trust components.
 * Messages and detail come from the hooks: each message is decrypted in its own list item, and the
 * detail decides which identity notices stand above the list. After a render, both are handed to
 * `onRendered`, so the caller can act on what the screen has at hand.
 */
import { useEffect, useState } from 'react';
import type { DialogDetail } from '@/contract/dialogs';
import type { ChatMessage } from '@/contract/messages';
import { GroupIdentityChangeBanners } from '@/conversation/trust/GroupIdentityChangeBanners';
import { IdentityChangeBanner } from '@/conversation/trust/IdentityChangeBanner';
import { VerifyEncryptionModal } from '@/conversation/trust/VerifyEncryptionModal';
import { readPublicIdentity } from '@/crypto/publicIdentity';
import { readableText } from '@/messaging/decrypt/readableText';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import {
  type ActiveMessages,
  useActiveMessages,
  useDialogDetail,
  useDialogs,
  useSeenSync,
} from '@/messaging/dialogs/dialogHooks';
import { useAuthStore } from '@/session/authStore';

/** What the screen of a conversation has at hand when its person does something. */
export interface OpenConversation extends ActiveMessages {
  /**
   * Always loaded: `onRendered` is not called before the detail is there.
   */
  detail: DialogDetail;
}

interface PlainConversationProps {
  dialogId: number;
  onRendered: (conversation: OpenConversation) => void;
}

/** A conversation as bare texts, made of everything that its screen will be made of. */
export function PlainConversation({ dialogId, onRendered }: PlainConversationProps) {
  const messages = useActiveMessages(dialogId);
  useSeenSync(dialogId, messages.items);
  // The list of conversations stands beside every conversation.
  useDialogs();
  const { data: detail } = useDialogDetail(dialogId);
  // Without a dependency list this runs after every render, so the caller always holds the latest
  // messages and actions. An `onRendered` that makes this component render again each time would
  // never come to rest.
  useEffect(() => {
    if (detail !== undefined) onRendered({ ...messages, detail });
  });
  return (
    <section className="fixed inset-x-0 bottom-0 z-10 max-h-1/2 overflow-auto bg-surface">
      {detail && <Trust detail={detail} />}
      <ol role="log">
        {messages.items
          .filter(({ isDeleted }) => !isDeleted)
          .map((message) => (
            <Message key={message.operationId ?? message.id} message={message} />
          ))}
      </ol>
    </section>
  );
}

function Message({ message }: { message: ChatMessage }) {
  // Stands before the early return because hooks must run in the same order on every render.
  const { state, text } = useDecryptedMessage(message);
  if (state === 'control') return null;
  // In any other state the line shows the state's name in brackets instead of the text, so a
  // failure can be read from the log.
  const isReadable = state === 'ok' || state === 'plain';
  // An attachment's own text holds its key; people read the caption and the name.
  const shown = message.type === 'text' ? text : readableText(message);
  // An emoji with a count of 2 becomes the emoji followed directly by 2. These come after the
  // text, separated by spaces.
  const reactions = Object.entries(message.reactions).map(([emoji, { count }]) => emoji + count);
  return (
    <li data-id={message.id} data-status={message._status}>
      {[`${message.sender.username}:`, isReadable ? shown : `(${state})`, ...reactions].join(' ')}
    </li>
  );
}

/**
 * A group gets its own banners and no button for comparing. Between two people, the banner and the
 * dialog are shown together.
 */
function Trust({ detail }: { detail: DialogDetail }) {
  // Null while nobody is signed in.
  const myUserId = useAuthStore(({ user }) => user?.id ?? null);
  const [comparing, setComparing] = useState(false);
  const { dialogId, type, savedMessages, participant } = detail;
  if (type === 'group') {
    return <GroupIdentityChangeBanners dialogId={dialogId} myUserId={myUserId} enabled />;
  }
  // There is nobody to compare keys with in saved messages or without a participant, and the lines
  // below read the participant's keys.
  if (savedMessages || participant === null) return null;
  // Built once and spread into both the banner and the dialog, so that they speak of the same
  // person and the same keys.
  const peer = {
    peerUserId: participant.id,
    peerName: getDialogDisplayInfo(detail).name,
    peerIdentity: readPublicIdentity({
      p256: participant.publicKey,
      mlKem: participant.pqPublicKey,
      signing: participant.signingKey,
    }),
  };
  return (
    <>
      <IdentityChangeBanner
        {...peer}
        myUserId={myUserId}
        peerKeyVersion={participant.keyVersion}
        peerIdentityReady={participant.identityReady}
      />
      <button type="button" onClick={() => setComparing(true)}>
        Verify encryption
      </button>
      <VerifyEncryptionModal {...peer} open={comparing} onClose={() => setComparing(false)} />
    </>
  );
}
