import type { DialogDetail } from '@/contract/dialogs';
import { callPerson } from '@/conversation/header/callPerson';
import type { ConversationPanel } from '@/conversation/header/conversationMenu';
import { UserProfileModal } from '@/conversation/profile/UserProfileModal';
import { ChatPrivacyModal } from '@/conversation/trust/ChatPrivacyModal';
import { CompareSecurityCodesModal } from '@/conversation/trust/CompareSecurityCodesModal';
import { VerifyEncryptionModal } from '@/conversation/trust/VerifyEncryptionModal';
import type { PublicIdentity } from '@/crypto/publicIdentity';
import type { ConversationFacts } from './describeConversation';

interface ConversationPanelsProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  peerIdentity: PublicIdentity | null;
  panel: ConversationPanel | null;
  open: (panel: ConversationPanel | null) => void;
}

/** The dialogs of a conversation, of which one is open at a time. */
export function ConversationPanels(props: ConversationPanelsProps) {
  const { detail, facts, peerIdentity, panel, open } = props;
  const { dialogId } = detail;
  const { participant, isGroup, isWithPerson, title } = facts;
  const close = () => open(null);
  const call = callPerson(dialogId, facts);
  const callFromProfile = (type: 'audio' | 'video') =>
    call &&
    (() => {
      close();
      call(type);
    });
  if (isGroup) {
    return (
      <CompareSecurityCodesModal open={panel === 'codes'} onClose={close} dialogId={dialogId} />
    );
  }
  if (!isWithPerson || participant === null) return null;
  return (
    <>
      <UserProfileModal
        userId={participant.id}
        open={panel === 'profile'}
        onClose={close}
        onAudioCall={callFromProfile('audio')}
        onVideoCall={callFromProfile('video')}
        onVerify={() => open('verify')}
      />
      <VerifyEncryptionModal
        open={panel === 'verify'}
        onClose={close}
        peerIdentity={peerIdentity}
        peerUserId={participant.id}
        peerName={title}
      />
      <ChatPrivacyModal
        open={panel === 'privacy'}
        onClose={close}
        dialogId={dialogId}
        peerName={title}
      />
    </>
  );
}
