/*
 * Draws one category as a row that opens to its messages. CategoryRow keeps no state: the parent
 * says whether it is expanded and gets the toggle, open, delete and jump back as callbacks.
 * Message texts are not part of the category, which holds ids only, so the opened part looks them
 * up in the message store.
 */
import type { DialogCategory } from '@/conversation/categories/categoriesDocument';
import { formatNumber, translate } from '@/i18n/translate';
import { readableText } from '@/messaging/decrypt/readableText';
import { asShown } from '@/messaging/store/asShown';
import { useMessageStore } from '@/messaging/store/messageStore';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ChevronDownIcon, TrashIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';

interface CategoryActions {
  isBusy: boolean;
  onOpen: () => void;
  onDelete: () => void;
  onJump: (messageId: number) => void;
}

interface CategoryRowProps extends CategoryActions {
  dialogId: number;
  category: DialogCategory;
  isExpanded: boolean;
  onToggle: () => void;
}

/**
 * Both toggle props are used up by CategoryRow; everything else is passed on unchanged.
 */
type CategoryContentProps = Omit<CategoryRowProps, 'isExpanded' | 'onToggle'>;

function CategoryContent(props: CategoryContentProps) {
  const { dialogId, category, isBusy, onOpen, onDelete, onJump } = props;
  // Undefined while no messages of this dialog are in the store; the list below is then built from
  // ids alone.
  const items = useMessageStore(({ byDialog }) => byDialog[dialogId]?.items);
  const wanted = new Set(category.messageIds);
  const loaded = items?.filter(({ id }) => wanted.has(id)) ?? [];
  // Texts go through asShown first, so a message somebody has hidden for themselves does not show
  // its words here. An id that is not loaded, or whose text is blank after trimming, falls back to
  // "Open in chat". With ids [1, 2] and only 1 loaded there are still two buttons, and the second
  // one still jumps to 2.
  const texts = new Map(
    loaded.map((message) => [message.id, readableText(asShown(message)).trim()]),
  );
  return (
    <div className="category-content">
      <div className="flex items-center gap-2">
        <Button size="sm" variant="secondary" onClick={onOpen}>
          {translate('Open in chat')}
        </Button>
        <Badge>
          {category.source === 'custom' ? translate('Yours') : translate('Found by AI')}
        </Badge>
        <IconButton
          className="ms-auto text-danger"
          label={translate('Delete category')}
          disabled={isBusy}
          onClick={onDelete}
        >
          <TrashIcon />
        </IconButton>
      </div>
      <ul>
        {category.messageIds.map((id) => (
          <li key={id}>
            <button type="button" className="list-row category-message" onClick={() => onJump(id)}>
              <span dir="auto">{isolateNumbers(texts.get(id) || translate('Open in chat'))}</span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  );
}

/** One category, which opens to show its messages. */
export function CategoryRow({ isExpanded, onToggle, ...props }: CategoryRowProps) {
  const { emoji, name, summary, messageIds } = props.category;
  // CategoryContent is mounted only while the row is expanded, so closed rows neither follow the
  // message store nor decode texts.
  return (
    <li className="category">
      <button type="button" className="list-row" aria-expanded={isExpanded} onClick={onToggle}>
        <span aria-hidden="true" className="folder-sign">
          {emoji}
        </span>
        <span className="grow">
          <span className="flex items-baseline gap-2">
            <bdi className="truncate font-semibold">{name}</bdi>
            <span className="text-muted text-sm tabular-nums">
              {formatNumber(messageIds.length)}
            </span>
          </span>
          {summary && (
            <span className="block text-muted text-sm wrap-anywhere">
              <bdi>{summary}</bdi>
            </span>
          )}
        </span>
        <ChevronDownIcon size={18} className="category-mark" />
      </button>
      {isExpanded && <CategoryContent {...props} />}
    </li>
  );
}
