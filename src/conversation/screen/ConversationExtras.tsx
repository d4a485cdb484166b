/*
 * Lays out what stands between the name of a conversation and its messages. The facts decide which
 * parts appear: some belong to a conversation with one person, some to a group, and the join
 * requests to whoever may moderate. The parts open nothing themselves but call back to ChatView,
 * which owns the dialogs and the search. The search and the pinned message share one place, and
 * the search has precedence.
 */
import './extras.css';
import type { DialogDetail } from '@/contract/dialogs';
import type { TogetherKind } from '@/contract/together';
import { ChatFoldersBar } from '@/conversation/categories/ChatFoldersBar';
import type { ConversationFacts } from '@/conversation/header/describeConversation';
import { JoinRequestsChip } from '@/conversation/header/JoinRequestsChip';
import { PinnedMessageBar } from '@/conversation/header/PinnedMessageBar';
import { RoomLiveBanner } from '@/conversation/header/RoomLiveBanner';
import { ConversationSearch } from '@/conversation/search/lazyConversationSearch';
import { EncryptionRequestBanner } from '@/conversation/trust/EncryptionRequestBanner';
import { EncryptionStatusBanner } from '@/conversation/trust/EncryptionStatusBanner';
import { GroupIdentityChangeBanners } from '@/conversation/trust/GroupIdentityChangeBanners';
import { IdentityChangeBanner } from '@/conversation/trust/IdentityChangeBanner';
import { useEncryptionActions } from '@/conversation/trust/useEncryptionActions';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import { useAuthStore } from '@/session/authStore';
import { TogetherMenuTrigger } from '@/tools/together/TogetherMenuTrigger';

interface ConversationExtrasProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  /**
   * Null as long as there is no participant. It is read only by the banner about a changed
   * identity.
   */
  peerIdentity: PublicIdentity | null;
  /**
   * Only the search is told this; the banners go by the kind of conversation instead.
   */
  isEncrypted: boolean;
  isSearching: boolean;
  closeSearch: () => void;
  openPrivacy: () => void;
  openMembers: () => void;
  openFolders: () => void;
  openTogether: (kind: TogetherKind) => void;
}

/** What belongs to the whole conversation, under its name: folders, warnings, a live room, the search or what is pinned. */
export function ConversationExtras(props: ConversationExtrasProps) {
  const { detail, facts, peerIdentity, isEncrypted, isSearching } = props;
  const { closeSearch, openPrivacy, openMembers, openFolders, openTogether } = props;
  const { dialogId, pinnedMessageId } = detail;
  // Where neither isWithPerson nor isGroup holds, just the join requests, the search and the
  // pinned message can appear.
  const { participant, isGroup, isWithPerson, canModerate, title } = facts;
  // Null when nobody is signed in, and the banners receive it as null.
  const myUserId = useAuthStore(({ user }) => user?.id ?? null);
  // Called for every kind of conversation, since a hook may not depend on a condition. Its results
  // serve only the banner for an encryption request, which is drawn with one person.
  const encryption = useEncryptionActions(dialogId);
  // The identity banner is keyed by the participant, so what it holds about one person is dropped
  // when another takes the place. Closing the search brings the pinned message back, if there is
  // one.
  return (
    <div className="conversation-extras">
      {isWithPerson && <ChatFoldersBar dialogId={dialogId} onOpen={openFolders} />}
      {(isWithPerson || isGroup) && <TogetherMenuTrigger onOpen={openTogether} />}
      {canModerate && <JoinRequestsChip dialogId={dialogId} onOpen={openMembers} />}
      {isWithPerson && participant && (
        <>
          <IdentityChangeBanner
            key={participant.id}
            myUserId={myUserId}
            peerUserId={participant.id}
            peerIdentity={peerIdentity}
            peerKeyVersion={participant.keyVersion}
            peerIdentityReady={participant.identityReady}
            peerName={title}
          />
          <EncryptionStatusBanner dialogId={dialogId} enabled onOpen={openPrivacy} />
          <EncryptionRequestBanner
            dialogId={dialogId}
            enabled
            busy={encryption.busy}
            onAccept={encryption.accept}
            onDismiss={encryption.dismissRequest}
          />
        </>
      )}
      {isGroup && <GroupIdentityChangeBanners dialogId={dialogId} myUserId={myUserId} enabled />}
      {isGroup && <RoomLiveBanner dialogId={dialogId} title={title} dialogType="group" />}
      {isSearching && (
        <ConversationSearch dialogId={dialogId} isEncrypted={isEncrypted} onClose={closeSearch} />
      )}
      {!isSearching && pinnedMessageId && (
        <PinnedMessageBar dialogId={dialogId} pinnedMessageId={pinnedMessageId} />
      )}
    </div>
  );
}
