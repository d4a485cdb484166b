/*
 * Draws the dialogs that can open over a conversation. Each is mounted with an open flag, mostly
 * by comparing panel with its own name, so one changes into another when ChatView sets a new name.
 * RoomPanels and PersonPanels hold what fits only their kind, and appearance and shared media
 * serve both. The branch and the together hub do not go by panel: they bring their own state and
 * their own way to close.
 */
import type { DialogDetail } from '@/contract/dialogs';
import { ChatAppearanceModal } from '@/conversation/appearance/ChatAppearanceModal';
import { BranchModal } from '@/conversation/categories/BranchModal';
import { ChatFoldersModal } from '@/conversation/categories/ChatFoldersModal';
import { ChatCategoriesModal } from '@/conversation/categories/sorting/ChatCategoriesModal';
import { GroupInfoModal } from '@/conversation/group-info/GroupInfoModal';
import { callPerson } from '@/conversation/header/callPerson';
import type { ConversationPanel } from '@/conversation/header/conversationMenu';
import type { ConversationFacts } from '@/conversation/header/describeConversation';
import { GroupMembersModal } from '@/conversation/members/GroupMembersModal';
import { UserProfileModal } from '@/conversation/profile/UserProfileModal';
import { SharedMediaModal } from '@/conversation/shared-media/SharedMediaModal';
import { ChatPrivacyModal } from '@/conversation/trust/ChatPrivacyModal';
import { CompareSecurityCodesModal } from '@/conversation/trust/CompareSecurityCodesModal';
import { VerifyEncryptionModal } from '@/conversation/trust/VerifyEncryptionModal';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { TogetherPanel } from './TogetherPanel';
import type { BranchAddress } from './useBranchAddress';
import type { TogetherAddress } from './useTogetherAddress';

interface ConversationPanelsProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  peerIdentity: PublicIdentity | null;
  panel: ConversationPanel | null;
  branch: BranchAddress;
  together: TogetherAddress;
  /**
   * Null closes the open dialog. The name search opens no dialog but the search above the
   * messages, and leaves panel as it was.
   */
  open: (panel: ConversationPanel | null) => void;
  /**
   * Leaves the conversation itself, as after leaving the group, and not just a dialog.
   */
  leave: () => void;
}

/** Of a group or channel. */
function RoomPanels({ detail, facts, panel, open, leave }: ConversationPanelsProps) {
  const { dialogId } = detail;
  const close = () => open(null);
  // Closing comes first because opening the search does not touch panel. From info, panel becomes
  // null and the search turns on; without the first step the info dialog would still cover the
  // search.
  const openSearch = () => {
    close();
    open('search');
  };
  // Comparing codes is offered only in a group, and its dialog is mounted under the same
  // condition, so the button cannot lead to a name that nothing answers to.
  return (
    <>
      <GroupInfoModal
        open={panel === 'info'}
        onClose={close}
        dialogId={dialogId}
        onOpenMembers={() => open('members')}
        onOpenMedia={() => open('media')}
        onOpenSearch={openSearch}
        onOpenAppearance={() => open('appearance')}
        onCompareCodes={facts.isGroup ? () => open('codes') : undefined}
      />
      <GroupMembersModal
        open={panel === 'members'}
        onClose={close}
        dialogId={dialogId}
        onLeft={leave}
      />
      {facts.isGroup && (
        <CompareSecurityCodesModal open={panel === 'codes'} onClose={close} dialogId={dialogId} />
      )}
    </>
  );
}

/** Of a conversation with one person. */
function PersonPanels(props: ConversationPanelsProps) {
  const { detail, facts, peerIdentity, panel, branch, open } = props;
  const { dialogId } = detail;
  const { participant, title } = facts;
  const close = () => open(null);
  // Falsy when this person cannot be called from here, which callFromProfile relies on.
  const call = callPerson(dialogId, facts);
  // Runs while drawing and only makes the handler. Without a call to make, the profile gets a
  // falsy value in its place and not a button handler that does nothing.
  const callFromProfile = (type: 'audio' | 'video') =>
    call &&
    (() => {
      // The profile closes before the call begins, so it does not lie over the call.
      close();
      call(type);
    });
  // The profile and the verification need the participant's id, so without one none of these
  // dialogs is mounted, not even those that use the dialog id alone.
  if (participant === null) return null;
  // Sorting from the folders sets panel to categories, which closes the folders in the same step.
  // The branch dialog follows its own flag, so closing it leaves panel alone.
  return (
    <>
      <UserProfileModal
        userId={participant.id}
        open={panel === 'profile'}
        onClose={close}
        onAudioCall={callFromProfile('audio')}
        onVideoCall={callFromProfile('video')}
        onVerify={() => open('verify')}
        onSharedMedia={() => open('media')}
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
      <ChatFoldersModal
        open={panel === 'folders'}
        onClose={close}
        dialogId={dialogId}
        onSortWithAi={() => open('categories')}
      />
      <ChatCategoriesModal open={panel === 'categories'} onClose={close} dialogId={dialogId} />
      <BranchModal
        open={branch.isOpen}
        onClose={branch.close}
        dialogId={dialogId}
        anchorMessageId={branch.messageId}
      />
    </>
  );
}

/** The dialogs of a conversation, of which one is open at a time. */
export function ConversationPanels(props: ConversationPanelsProps) {
  const { detail, facts, panel, open } = props;
  // Appearance is for oneself only in a room where changeInfo is exactly false. Permissions that
  // are absent do not count as a refusal, and in a direct conversation the value is always false.
  return (
    <>
      {!facts.isDirect && <RoomPanels {...props} />}
      {facts.isWithPerson && <PersonPanels {...props} />}
      {(facts.isWithPerson || facts.isGroup) && (
        <TogetherPanel detail={detail} address={props.together} />
      )}
      <ChatAppearanceModal
        open={panel === 'appearance'}
        onClose={() => open(null)}
        dialogId={detail.dialogId}
        currentAccent={detail.themeAccent ?? null}
        isForOneself={!facts.isDirect && detail.myPermissions?.changeInfo === false}
      />
      <SharedMediaModal
        open={panel === 'media'}
        onClose={() => open(null)}
        dialogId={detail.dialogId}
        isDirect={facts.isDirect}
      />
    </>
  );
}
