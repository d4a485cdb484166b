/*
 * Builds the menu of a conversation row and carries out what is chosen in it. Pinning and the
 * three ways to end a conversation go through run, which reports failure, announces the change and
 * shows a toast. Muting and archiving change the local preference store instead. Filing into a
 * folder and ending first open a dialog, whose code is loaded on demand; ending then runs the
 * handler that belongs to the remembered choice.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { DialogSummary } from '@/contract/dialogs';
import type { ConversationEnd } from '@/conversation/actions/EndConversationDialog';
import { wordingOf } from '@/conversation/group-info/groupWording';
import { useEncryptionActions } from '@/conversation/trust/useEncryptionActions';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { encryptionBannerAction } from '@/crypto/securityLevels';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { deleteDialog, pinDialog, unpinDialog } from '@/messaging/api/dialogs';
import { clearHistory } from '@/messaging/dialogs/clearHistory';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { mayDelete } from '@/messaging/dialogs/mayDelete';
import { leaveConversation, leaveGroup } from '@/messaging/dialogs/ownDepartures';
import { reportRead } from '@/messaging/dialogs/reportRead';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { noteUnsentNotifications } from '@/preferences/sync/unsentNotifications';
import { useAuthStore } from '@/session/authStore';
import {
  ArchiveIcon,
  FolderPlusIcon,
  HistoryIcon,
  HourglassIcon,
  MutedIcon,
  PinIcon,
  ReadIcon,
  SecurityIcon,
  ShieldQuestionIcon,
  SignOutIcon,
  SpeakerIcon,
  TrashIcon,
  UnpinIcon,
} from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { DialogOnDemand } from '@/ui/overlays/DialogOnDemand';
import type { MenuItem } from '@/ui/overlays/DropdownMenu';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { toast } from '@/ui/overlays/toast';
import { useHoldRows } from './heldRows';
import { RowMenuButton } from './RowMenuButton';

/**
 * lazyPart gets a module shaped like one with a default export, so the named component is wrapped
 * here. The dynamic import keeps the dialog out of the code that the list needs at the start.
 */
const AddToFolderDialog = lazyPart(async () => ({
  default: (await import('@/chat-list/folders/AddToFolderDialog')).AddToFolderDialog,
}));

const EndConversationDialog = lazyPart(async () => ({
  default: (await import('@/conversation/actions/EndConversationDialog')).EndConversationDialog,
}));

/** What the menu offers for the protection of a conversation with one person. */
function useEncryptionItem(dialog: DialogSummary): MenuItem | null {
  // A dialog without a type counts as direct here, which makes it eligible for a change of
  // encryption unless it is the saved messages.
  const { dialogId, type = 'direct', savedMessages, participant, securityLevel } = dialog;
  const { encryptionRequestPending, encryptionRequestFromMe } = dialog;
  const navigate = useNavigate();
  const { busy, perform } = useEncryptionActions(dialogId);
  const isUnlocked = useE2eeStore(({ status }) => status === 'unlocked');
  // Without a user or a stored mode, secure is assumed, so the default alone does not make this
  // side unready.
  const isSecure = useAuthStore(({ user }) => (user?.encryptionMode ?? 'secure') === 'secure');
  // Missing values lean the same way: an absent level counts as hybrid and an unknown peer as
  // ready. A request counts as pending only if it came from this user; with pending true and
  // fromMe false, false is passed on.
  const action = encryptionBannerAction({
    canChange: type === 'direct' && !savedMessages,
    level: securityLevel ?? 'hybrid',
    myReady: isUnlocked && isSecure,
    peerReady: participant?.encryptionReady ?? true,
    peerName: getDialogDisplayInfo(dialog).name,
    requestPending: encryptionRequestPending && encryptionRequestFromMe,
  });
  if (action.kind === 'none') return null;
  const isRequest = action.kind === 'request';
  // The hourglass marks one's own request that still awaits an answer; that entry is disabled
  // below, so the same request cannot be sent twice from here.
  const RequestIcon = encryptionRequestFromMe ? HourglassIcon : ShieldQuestionIcon;
  return {
    label: action.label,
    icon: isRequest ? <RequestIcon /> : <SecurityIcon />,
    disabled: busy || (isRequest && encryptionRequestFromMe),
    // Navigation is handed over as a callback, so perform decides whether and when the
    // conversation opens.
    onSelect: () => void perform(action, () => navigate(`/chat/${dialogId}?encryption=1`)),
  };
}

interface DialogRowMenuProps {
  dialog: DialogSummary;
  /**
   * Owned by the row and filled by the menu button, which lets a long press outside the menu open
   * it.
   */
  toggleRef: { current: () => void };
  isReachable: boolean;
}

export function DialogRowMenu({ dialog, toggleRef, isReachable }: DialogRowMenuProps) {
  const { dialogId, type, pinnedAt, unreadCount, savedMessages } = dialog;
  const wording = wordingOf(type);
  const [isFiling, setFiling] = useState(false);
  const [isAsking, setAsking] = useState(false);
  // Kept apart from isAsking, so that closing the dialog does not change which ending it
  // describes. The initial value is never seen, as askToEnd sets the choice before the dialog
  // opens.
  const [end, setEnd] = useState<ConversationEnd>('clear');
  // The menu button holds the rows only while the menu is open. Once an entry opens a dialog, this
  // hold takes over, so the list does not reorder behind it.
  useHoldRows(isFiling || isAsking);
  const encryption = useEncryptionItem(dialog);
  // Read without subscribing, because these are actions. The states that decide the labels are
  // subscribed to below.
  const { toggleMute, toggleArchive } = useChatPrefsStore.getState();
  // Serves both muting and archiving. The account is read at the moment of the click and noted
  // before the toggle; without a user the preference still changes, but nothing is noted.
  const changeHere = (toggle: typeof toggleMute) => () => {
    const userId = useAuthStore.getState().user?.id;
    if (userId !== undefined) noteUnsentNotifications(userId);
    toggle(dialogId);
  };
  const isMuted = useChatPrefsStore(({ muted }) => muted[dialogId] === true);
  const isArchived = useChatPrefsStore(({ archived }) => archived[dialogId] === true);

  // The steps run in order: the change, then dialogChanged, then the toast. If the change rejects,
  // dialogChanged is not reached. Unpinning passes no success text and so ends silently.
  async function run(change: (userId: number) => Promise<unknown>, success?: string) {
    const isDone = await attempt(text('Action failed'), async (userId) => {
      await change(userId);
      await dialogChanged(dialogId);
    });
    if (isDone && success) toast.success(success);
  }

  // Returns the handler instead of running it, so each menu entry can bind its ending while the
  // items are built.
  const askToEnd = (chosen: ConversationEnd) => () => {
    setEnd(chosen);
    setAsking(true);
  };
  // The Record type makes a new kind of ending a type error until it has a handler here. The
  // dialog receives the one for the current choice and calls it on confirmation.
  const ends: Record<ConversationEnd, () => Promise<void>> = {
    clear: () => run((userId) => clearHistory(userId, dialogId), text('History cleared')),
    // The deletion is passed to leaveConversation as a function, not started here, so that the
    // departure can be noted around it. It removes the conversation for everyone, not just for
    // this user.
    delete: () =>
      run(
        () => leaveConversation(dialogId, () => deleteDialog(dialogId, 'everyone')),
        text('Deleted'),
      ),
    // The wording depends on the type of conversation, so the toast matches the label under which
    // the entry was offered.
    leave: () => run((userId) => leaveGroup(userId, dialogId), wording.left),
  };

  // Rebuilt in each render, so labels and icons follow the current state. Encryption brings its
  // own separator, which avoids a stray line at the top when there is none to offer. The last
  // entry is either Delete or Leave, as mayDelete decides, never both.
  const items: (MenuItem | 'separator')[] = [
    ...(encryption === null ? [] : [encryption, 'separator' as const]),
    ...(unreadCount > 0
      ? [
          {
            label: translate('Mark as read'),
            icon: <ReadIcon />,
            // Goes around run: no toast, no failure message and no dialogChanged from here.
            onSelect: () => reportRead(dialogId),
          },
        ]
      : []),
    pinnedAt
      ? {
          label: translate('Unpin'),
          icon: <UnpinIcon />,
          onSelect: () => void run(() => unpinDialog(dialogId)),
        }
      : {
          label: translate('Pin to top'),
          icon: <PinIcon />,
          onSelect: () => void run(() => pinDialog(dialogId), text('Pinned')),
        },
    {
      label: translate('Add to folder'),
      icon: <FolderPlusIcon />,
      onSelect: () => setFiling(true),
    },
    {
      label: isMuted ? translate('Unmute') : translate('Mute'),
      icon: isMuted ? <SpeakerIcon /> : <MutedIcon />,
      onSelect: changeHere(toggleMute),
    },
    {
      label: isArchived ? translate('Unarchive') : translate('Archive'),
      icon: <ArchiveIcon />,
      onSelect: changeHere(toggleArchive),
    },
    'separator',
    {
      label: translate('Clear history'),
      icon: <HistoryIcon />,
      onSelect: askToEnd('clear'),
    },
    mayDelete(dialog)
      ? {
          label: translate('Delete'),
          icon: <TrashIcon />,
          danger: true,
          onSelect: askToEnd('delete'),
        }
      : {
          label: translate(wording.leave),
          icon: <SignOutIcon />,
          danger: true,
          onSelect: askToEnd('leave'),
        },
  ];
  return (
    <>
      <RowMenuButton
        label={translate('Conversation actions')}
        aria-description={getDialogDisplayInfo(dialog).name}
        items={items}
        isReachable={isReachable}
        toggleRef={toggleRef}
      />
      <DialogOnDemand
        part={AddToFolderDialog}
        open={isFiling}
        onClose={() => setFiling(false)}
        dialogId={dialogId}
      />
      <DialogOnDemand
        part={EndConversationDialog}
        open={isAsking}
        onClose={() => setAsking(false)}
        end={end}
        type={type}
        isSaved={savedMessages}
        onConfirm={ends[end]}
      />
    </>
  );
}
