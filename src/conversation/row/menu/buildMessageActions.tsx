/*
 * Decides what a message offers in its menu and binds each action to its effect.
 * `buildMessageActions` derives a few flags from the id, the deleted mark and the read-only
 * setting, puts each action behind its condition, and filters out what did not apply. Some actions
 * work directly on stores or through helpers such as `pin` and `showTimes`, while others call back
 * into the context. The flags and the upload registry are read once per call, so the list has to
 * be built again to reflect a change.
 */
import type { ChatMessage } from '@/contract/messages';
import type { MessageAction } from '@/conversation/actions/MessageActionPanel';
import { useMessageSelectionStore } from '@/conversation/row/messageSelectionStore';
import { text } from '@/i18n/text';
import { getLocale, translate } from '@/i18n/translate';
import { pinMessage } from '@/messaging/dialogs/pinMessage';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { uploadRetryRequests } from '@/messaging/uploads/uploadRegistry';
import {
  CopyIcon,
  EditIcon,
  ForwardIcon,
  HeartIcon,
  InfoIcon,
  PinIcon,
  ReplyIcon,
  SpeakerIcon,
  SuccessIcon,
  TrashIcon,
  TypeIcon,
  WorkflowIcon,
} from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { copyText } from '@/ui/overlays/copyText';
import { toast } from '@/ui/overlays/toast';
import { canReadAloud, readAloud } from './readAloud';

interface MessageActionContext {
  message: ChatMessage;
  isOwn: boolean;
  /** What people read of a text message; empty for every other. */
  words: string;
  hasArtifact: boolean;
  isReadOnly?: boolean | undefined;
  onSharedMemory?: ((messageId: number, text: string) => void) | undefined;
  onBranch?: ((messageId: number) => void) | undefined;
  /** Absent where messages cannot be forwarded. */
  onForward?: (() => void) | undefined;
  onSelectText: () => void;
  onDelete: () => void;
}

const copy = (words: string) => copyText(words, text('Copied to clipboard'), text('Copy failed'));

/**
 * `attempt` supplies the user id that `pinMessage` needs, so callers pass nothing but the message.
 */
async function pin({ dialogId, id }: ChatMessage): Promise<void> {
  await attempt('Pin failed', (userId) => pinMessage(userId, dialogId, id));
}

/**
 * A missing time becomes a dash: a message that was delivered but not yet seen ends in "Seen —".
 */
function showTimes({ createdAt, deliveredAt, seenAt }: ChatMessage): void {
  const format = new Intl.DateTimeFormat(getLocale(), { dateStyle: 'short', timeStyle: 'short' });
  // The order matters, because the placeholders {0}, {1} and {2} below take these times by
  // position.
  const times = [createdAt, deliveredAt, seenAt].map((time) =>
    time ? format.format(new Date(time)) : '—',
  );
  const told = translate('Sent {0} · Delivered {1} · Seen {2}', times);
  // On one line they would break within a time.
  toast.info('Message info', told.replaceAll('· ', '·\n'));
}

/** Everything that can be done with a message now, in the order in which people know it. */
export function buildMessageActions(context: MessageActionContext): MessageAction[] {
  const { message, isOwn, words, hasArtifact, onSharedMemory, onBranch, onForward } = context;
  const { id, isDeleted } = message;
  // An id above 0 marks a stored message; 0 and below are treated as not stored yet.
  const isStored = id > 0;
  // Without a stored id, a message can be deleted only while the registry holds a retry request
  // under its `_tempId`.
  const isOnItsWay = !isStored && uploadRetryRequests.has(message._tempId ?? '');
  // Narrower than `isStored`: a deleted message still has its id. An own one with id 12 and no
  // words keeps just Select, Info and Delete.
  const isThere = isStored && !isDeleted;
  const canWrite = isThere && !context.isReadOnly;
  // A condition that fails leaves its own value in the list, such as false, the empty string of
  // `words` or an undefined callback, which is why the element type admits them. The order here is
  // the order in the panel.
  const actions: (MessageAction | false | '' | undefined)[] = [
    // An answer names the server's id of what it answers.
    canWrite && {
      label: translate('Reply'),
      icon: <ReplyIcon />,
      onSelect: () => useChatUiStore.getState().setReplyTarget(message),
    },
    isThere &&
      !hasArtifact &&
      words &&
      onSharedMemory && {
        label: translate('Propose shared memory'),
        icon: <HeartIcon />,
        onSelect: () => onSharedMemory(id, words),
      },
    isThere &&
      onBranch && {
        label: translate('Open new branch'),
        icon: <WorkflowIcon />,
        onSelect: () => onBranch(id),
      },
    words && { label: translate('Copy'), icon: <CopyIcon />, onSelect: () => void copy(words) },
    words &&
      onForward && { label: translate('Forward'), icon: <ForwardIcon />, onSelect: onForward },
    words && {
      label: translate('Select text'),
      icon: <TypeIcon />,
      onSelect: context.onSelectText,
    },
    words &&
      canReadAloud(words) && {
        label: translate('Read aloud'),
        icon: <SpeakerIcon />,
        onSelect: () => readAloud(words),
      },
    isThere && { label: translate('Pin'), icon: <PinIcon />, onSelect: () => void pin(message) },
    isStored && {
      label: translate('Select'),
      icon: <SuccessIcon />,
      onSelect: () => useMessageSelectionStore.getState().start(id),
    },
    isStored &&
      isOwn && {
        label: translate('Info'),
        icon: <InfoIcon />,
        onSelect: () => showTimes(message),
      },
    canWrite &&
      isOwn &&
      !hasArtifact &&
      words && {
        label: translate('Edit'),
        icon: <EditIcon />,
        onSelect: () => useChatUiStore.getState().setEditTarget(message),
      },
    (isStored || isOnItsWay) && {
      label: translate('Delete'),
      icon: <TrashIcon />,
      danger: true,
      onSelect: context.onDelete,
    },
  ];
  // Actions are the only objects in the list, so this drops every leftover. Null would pass, as
  // its `typeof` is 'object' too; the element type keeps it out.
  return actions.filter((action) => typeof action === 'object');
}
