/*
 * Shows one expression large in a modal, from where it can be sent, marked as a favorite or, if it
 * is one of the device's own, deleted. The dialog keeps no copy of the item: the parent passes it
 * in, and each action hands the same item back through a callback. Only the replay count is held
 * here. Everything that reads the item sits behind a check for null, so the modal can stay mounted
 * while it is closed.
 */
import { useState } from 'react';
import type { ExpressionItem } from '@/expressions/catalogue/expressionItem';
import { ExpressionMedia } from '@/expressions/playback/ExpressionMedia';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { SendIcon, StarIcon, TrashIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import './previewDialog.css';

interface PreviewDialogProps {
  /**
   * Null means closed; there is no separate open flag, so the parent closes the dialog by clearing
   * the item.
   */
  item: ExpressionItem | null;
  /**
   * While true, the modal cannot be dismissed, Delete is disabled and Send shows its loading
   * state. The favorite button stays usable, since it does not depend on the action under way.
   */
  isBusy: boolean;
  isFavorite: boolean;
  onClose: () => void;
  onSend: (item: ExpressionItem) => void;
  onToggleFavorite: (item: ExpressionItem) => void;
  onDelete: (item: ExpressionItem) => void;
}

export function PreviewDialog({
  item,
  isBusy,
  isFavorite,
  onClose,
  onSend,
  onToggleFavorite,
  onDelete,
}: PreviewDialogProps) {
  // Counts presses on the art: 0, then 1, then 2. Each press gives `ExpressionMedia` a new
  // `replay` value. The count belongs to the dialog, not the item, so it carries on when another
  // item is shown.
  const [replay, setReplay] = useState(0);
  const favoriteLabel = translate(isFavorite ? 'Remove from favorites' : 'Add to favorites');
  return (
    <Modal
      open={item !== null}
      onClose={onClose}
      size="sm"
      dismissable={!isBusy}
      initialFocus="panel"
      title={translate(item?.gift ? 'Send a gift' : 'Preview')}
      footer={
        item && (
          <div className="expression-preview-actions">
            {item.saved && (
              <IconButton
                label={translate('Delete {0}', [item.name])}
                variant="danger"
                disabled={isBusy}
                onClick={() => onDelete(item)}
              >
                <TrashIcon />
              </IconButton>
            )}
            <IconButton
              label={favoriteLabel}
              variant="surface"
              aria-pressed={isFavorite}
              onClick={() => onToggleFavorite(item)}
            >
              <StarIcon fill={isFavorite ? 'currentColor' : 'none'} />
            </IconButton>
            <Button loading={isBusy} leftIcon={<SendIcon />} onClick={() => onSend(item)}>
              {translate(item.gift ? 'Send gift' : 'Send')}
            </Button>
          </div>
        )
      }
    >
      {item && (
        <div className="expression-preview">
          <button
            type="button"
            aria-label={translate('{0} — tap to replay', [item.name])}
            onClick={() => setReplay((times) => times + 1)}
          >
            <ExpressionMedia
              className="expression-preview-art"
              url={item.url}
              poster={item.poster}
              mimeType={item.mimeType}
              fileName={item.fileName}
              animated={item.animated}
              replay={replay}
              label={item.name}
            />
          </button>
          <b dir="auto">{item.name}</b>
          {item.gift && <p>{translate('A free animated gift to make their day.')}</p>}
        </div>
      )}
    </Modal>
  );
}
