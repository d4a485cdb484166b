/*
 * Draws the row of chips above a chat list: an unread filter, then one chip per folder, or a
 * single chip that leads to folder management when there is at most one folder. It keeps no
 * selection of its own; the active folder and the filter come in as props, and clicks go out
 * through the callbacks. The counts are worked out from dialogs and botUnread after both have
 * passed through useSteady, so they can lag behind the props.
 */
import { useSteady } from '@/chat-list/rows/heldRows';
import type { ChatFolder, DialogSummary } from '@/contract/dialogs';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { FolderId } from '@/messaging/drafts/chatUiStore';
import { IconButton } from '@/ui/controls/IconButton';
import { ChatIcon, SlidersIcon } from '@/ui/icons';
import { filterDialogsByFolder, folderUnreadTotal } from './folders';
import './folders.css';

interface FolderBarProps {
  folders: readonly ChatFolder[];
  /** All conversations of the account. */
  dialogs: readonly DialogSummary[];
  activeId: FolderId;
  onSelect: (id: FolderId) => void;
  onManage: () => void;
  unreadOnly: boolean;
  onUnreadOnlyChange: (unreadOnly: boolean) => void;
  botUnread?: { messages: number; conversations: number };
}

function Count({ count }: { count: number }) {
  if (count <= 0) return null;
  // The cap starts above 99: a count of 99 is shown as it is, and 100 becomes "99+".
  return <small>{count > 99 ? `${formatNumber(99)}+` : formatNumber(count)}</small>;
}

/**
 * One shared object, so that a missing botUnread gives useSteady the same reference on each render
 * instead of a new literal.
 */
const noBots = { messages: 0, conversations: 0 };

export function FolderBar({
  folders,
  dialogs,
  activeId,
  onSelect,
  onManage,
  unreadOnly,
  onUnreadOnlyChange,
  botUnread = noBots,
}: FolderBarProps) {
  useLanguage();
  // Counts make the chips wider, and push those after them aside.
  const counted = useSteady(dialogs, String(activeId));
  const bots = useSteady(botUnread);
  // An activeId that matches no folder falls back to the first one. With no folders at all this is
  // undefined, which the code below treats like the folder of everything.
  const current = folders.find(({ id }) => id === activeId) ?? folders[0];
  const isAll = current === undefined || current.type === 'all';
  // This counts conversations, while the folder chips add up messages. Two chats with 3 and 5
  // unread messages give 2 here and 8 on the chip of a folder that holds both. Bots are added only
  // for the folder of everything.
  const unread =
    filterDialogsByFolder(counted, current).filter(({ unreadCount }) => unreadCount > 0).length +
    (isAll ? bots.conversations : 0);
  const hasTabs = folders.length > 1;
  return (
    <div className="folder-bar">
      <div className="folder-chips">
        <button
          type="button"
          className="chip"
          aria-pressed={unreadOnly}
          onClick={() => onUnreadOnlyChange(!unreadOnly)}
        >
          <ChatIcon size={15} />
          {translate('Unread')}
          <Count count={unread} />
        </button>
        {hasTabs ? (
          folders.map((folder) => (
            <button
              key={folder.id}
              type="button"
              className="chip"
              aria-current={folder.id === activeId || undefined}
              onClick={() => onSelect(folder.id)}
            >
              {/* The names of the built-in folders are texts of the app; people name theirs. */}
              <bdi>{folder.type === 'custom' ? folder.name : translate(folder.name)}</bdi>
              <Count
                count={
                  folderUnreadTotal(counted, folder) + (folder.type === 'all' ? bots.messages : 0)
                }
              />
            </button>
          ))
        ) : (
          <button type="button" className="chip" onClick={onManage}>
            <SlidersIcon size={15} />
            {translate('Organize into folders')}
          </button>
        )}
      </div>
      {hasTabs && (
        <IconButton label={translate('Manage folders')} onClick={onManage}>
          <SlidersIcon />
        </IconButton>
      )}
    </div>
  );
}
