/*
 * Draws the button that tells which folder the conversation shows and hands a press to onOpen. The
 * folder is found by joining two sources: the active id from the branch store and the folder list
 * from the query cache.
 */
import { useQuery } from '@tanstack/react-query';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { ChevronDownIcon, FolderIcon } from '@/ui/icons';
import { useActiveBranchStore } from './activeBranchStore';
import { categoriesQuery } from './storedCategories';

interface ChatFoldersBarProps {
  dialogId: number;
  onOpen: () => void;
}

/** Names the folder that the conversation shows, and leads to the others. */
export function ChatFoldersBar({ dialogId, onOpen }: ChatFoldersBarProps) {
  useLanguage();
  const { data } = useQuery(categoriesQuery(dialogId));
  const activeId = useActiveBranchStore(({ active }) => active[dialogId]?.categoryId);
  // Undefined without an active branch, before the list has come, or when the list no longer has
  // that id. The button then reads as showing all messages, without a count.
  const folder = data?.document.categories.find(({ id }) => id === activeId);
  return (
    <button
      type="button"
      className="pill"
      aria-label={translate('Chat folders')}
      aria-haspopup="dialog"
      aria-description={folder?.name ?? translate('All messages')}
      onClick={onOpen}
    >
      {folder ? <span aria-hidden="true">{folder.emoji}</span> : <FolderIcon size={16} />}
      <bdi>{folder?.name ?? translate('All messages')}</bdi>
      {folder && <small>{formatNumber(folder.messageIds.length)}</small>}
      <ChevronDownIcon size={14} />
    </button>
  );
}
