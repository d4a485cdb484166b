/*
 * Draws a row of small previews, one per file, each with a button to select it and one to remove
 * it, and a button for more at the end. It keeps no state: the items and the selected one come
 * from the owner, and each press is passed back as a callback with the item. isDisabled blocks all
 * the buttons together.
 */
import { translate, useLanguage } from '@/i18n/translate';
import { VideoThumbnail } from '@/media/bubbles/VideoThumbnail';
import { FileIcon, PlusIcon, XIcon } from '@/ui/icons';
import { type ComposerItem, previewKind, shownName } from './composition';

interface FileStripProps {
  items: readonly ComposerItem[];
  selected: ComposerItem | undefined;
  isDisabled: boolean;
  onSelect: (item: ComposerItem) => void;
  onRemove: (item: ComposerItem) => void;
  onAddMore: () => void;
}

/** All files that will go, to choose the one in view. */
export function FileStrip(props: FileStripProps) {
  const { items, selected, isDisabled, onSelect, onRemove, onAddMore } = props;
  useLanguage();
  return (
    <div className="send-strip">
      <div className="thumbs">
        {items.map((item, place) => {
          const { file, preparedUrl } = item;
          // The name goes by the item's own kind, while the picture goes by previewKind, which
          // looks at the whole item.
          const name = shownName(file.name, item.kind);
          const kind = previewKind(item);
          // Once a prepared file has a url, the strip shows that one and no longer the chosen
          // file.
          const url = preparedUrl ?? item.url;
          // The key is item.url and not the url shown, so preparing a file does not rebuild its
          // thumbnail. Items without a url fall back on their place in the row.
          return (
            <div key={item.url || place} className="thumb">
              <button
                type="button"
                aria-label={translate('Preview {0}', [name])}
                aria-current={item === selected || undefined}
                disabled={isDisabled}
                onClick={() => onSelect(item)}
              >
                <span className="thumb-picture">
                  {kind === 'image' && url && <img src={url} alt="" />}
                  {kind === 'video' && <VideoThumbnail url={url} compact />}
                  {kind === 'file' && <FileIcon />}
                </span>
                <span className="thumb-name" dir="auto">
                  {name}
                </span>
              </button>
              <button
                type="button"
                aria-label={translate('Remove {0}', [name])}
                disabled={isDisabled}
                onClick={() => onRemove(item)}
              >
                <XIcon size={13} strokeWidth={2.8} />
              </button>
            </div>
          );
        })}
      </div>
      <button type="button" className="thumb-add" disabled={isDisabled} onClick={onAddMore}>
        <PlusIcon size={20} />
        {translate('Add more')}
      </button>
    </div>
  );
}
