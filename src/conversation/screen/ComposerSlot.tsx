/*
 * Draws the place below the messages: the composer where posting is allowed, and otherwise a line
 * that tells why not. Whom the composer writes to comes from the facts, except in saved messages,
 * where the user's own id and keys take the peer's place. While messages are being chosen, the
 * whole slot is out of reach.
 */
import { ChatAiAccessPrompt } from '@/ai/writing-aids/ChatAiAccessPrompt';
import type { DialogDetail } from '@/contract/dialogs';
import { ChatComposer } from '@/conversation/composer/ChatComposer';
import type { ChatComposerProps } from '@/conversation/composer/composerProps';
import type { ConversationFacts } from '@/conversation/header/describeConversation';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { translate } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { LockIcon } from '@/ui/icons';

interface ComposerSlotProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  /**
   * These three take their types from the composer, to which they are passed on as they are.
   * ChatView leaves the first two undefined where the conversation has no such action.
   */
  onTogether: ChatComposerProps['onTogether'];
  onAdvisorPrompt: ChatComposerProps['onAdvisorPrompt'];
  onConversationPrompt: ChatComposerProps['onConversationPrompt'];
}

/** The field for writing, or why there is none. The list of messages finds it by its attribute. */
export function ComposerSlot(props: ComposerSlotProps) {
  const { detail, facts, onTogether, onAdvisorPrompt, onConversationPrompt } = props;
  const { participant, isSaved, isGroup, canPost } = facts;
  const me = useAuthStore(({ user }) => user?.id ?? null);
  // The own keys matter only in saved messages, where one writes to oneself. Elsewhere the
  // participant's keys are used, and they are undefined without a participant.
  const ownKey = useE2eeStore(({ publicKeyB64 }) => publicKeyB64);
  const ownPqKey = useE2eeStore(({ pqPublicKeyB64 }) => pqPublicKeyB64);
  // Inert takes focus and clicks away from the field but leaves it mounted, so a draft held in it
  // is not lost by choosing messages.
  const isCovered = useMessageSelectionStore(({ active }) => active);
  return (
    <div data-chat-composer="" className="composer-slot" inert={isCovered}>
      {canPost && <ChatAiAccessPrompt dialogId={detail.dialogId} />}
      {canPost ? (
        <ChatComposer
          dialogId={detail.dialogId}
          dialogType={detail.type}
          savedMessages={isSaved}
          allowAiAutoAnswer={detail.type === 'direct' && !isSaved}
          onTogether={onTogether}
          onAdvisorPrompt={onAdvisorPrompt}
          onConversationPrompt={onConversationPrompt}
          peerUserId={isSaved ? me : participant?.id}
          peerPublicKey={isSaved ? ownKey : participant?.publicKey}
          peerPqPublicKey={isSaved ? ownPqKey : participant?.pqPublicKey}
        />
      ) : (
        <p className="composer-locked">
          <LockIcon size={16} />
          {isGroup
            ? translate('You can’t write in this group')
            : translate('Only channel admins can post')}
        </p>
      )}
    </div>
  );
}
