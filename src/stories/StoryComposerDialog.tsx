/*
 * Takes a picked photo and a caption and hands the trimmed caption to the caller, who does the
 * uploading and passes its state back as props. `file` alone decides whether the dialog is open,
 * and the caption is the one thing that is edited here. While an upload runs, the modal cannot be
 * dismissed, the send button is disabled and a progress row appears.
 */
import './storyComposer.css';
import { useEffect, useState } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { FormError } from '@/ui/forms/FormError';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ClockIcon, SecurityIcon, SendIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';

const LONGEST_CAPTION = 200;
/**
 * Least share of the bar's width, so that an upload that has just begun is visible: at a progress
 * of 0.01 the bar is 4% wide while the label says 1%.
 */
const SHORTEST_BAR = 0.04;

function PhotoPreview({ photo }: { photo: File }) {
  const [url, setUrl] = useState<string>();
  useEffect(() => {
    // An object URL keeps its photo in memory until it is revoked, so the cleanup revokes exactly
    // the URL that this run made, both when the photo changes and on unmount.
    const made = URL.createObjectURL(photo);
    setUrl(made);
    return () => URL.revokeObjectURL(made);
  }, [photo]);
  return <img src={url} alt={translate('Story preview')} />;
}

interface StoryComposerDialogProps {
  /** The dialog is open while there is one. */
  file: File | null;
  uploading: boolean;
  /** From 0 to 1. */
  progress: number;
  error: string;
  onClose: () => void;
  onSubmit: (caption: string) => void;
}

/** A photo before it becomes a story. */
export function StoryComposerDialog(props: StoryComposerDialogProps) {
  const { file, uploading, progress, error, onClose, onSubmit } = props;
  useLanguage();
  const [caption, setCaption] = useState('');
  const [captioned, setCaptioned] = useState(file);
  // Setting state while rendering makes React start over before it paints, so an old caption never
  // flashes beside a new photo. Closing passes through null, so picking the very same File object
  // again also counts as a change and starts empty.
  if (file !== captioned) {
    setCaptioned(file);
    // On its way out the dialog still shows it.
    if (file !== null) setCaption('');
  }

  return (
    <Modal
      open={file !== null}
      onClose={onClose}
      dismissable={!uploading}
      initialFocus="panel"
      title={translate('New story')}
    >
      <div className="new-story">
        <div className="new-story-photo">
          {file && <PhotoPreview photo={file} />}
          <p>
            <span>
              <SecurityIcon size={15} />
              {translate('Contacts & direct chats')}
            </span>
            <span>
              <ClockIcon size={15} />
              {translate('24 hours')}
            </span>
          </p>
        </div>
        <div className="new-story-caption">
          <TextArea
            rows={1}
            maxLength={LONGEST_CAPTION}
            dir={writingDirection(caption)}
            aria-label={translate('Story caption')}
            placeholder={translate('Add a caption…')}
            value={caption}
            onChange={({ target }) => setCaption(target.value)}
          />
          <IconButton
            variant="accent"
            label={translate('Share story')}
            disabled={uploading}
            onClick={() => onSubmit(caption.trim())}
          >
            {uploading ? <Spinner /> : <SendIcon />}
          </IconButton>
        </div>
        {uploading && (
          <div className="new-story-progress">
            <span>{translate('Publishing story')}</span>
            <span>{formatNumber(Math.round(progress * 100) / 100, { style: 'percent' })}</span>
            <i style={{ inlineSize: `${Math.max(SHORTEST_BAR, progress) * 100}%` }} />
          </div>
        )}
        <FormError error={error} />
      </div>
    </Modal>
  );
}
