/*
 * Lets a manager of the group's information replace or remove its photo, with each choice saved
 * immediately. Both buttons that pick a photo open the same hidden file chooser, and the chosen
 * file is scaled down and then uploaded. Uploading and removing share `change`, which marks the
 * work as running, announces the result and reports success. The running state belongs to the
 * parent, so that it can hold back Save and Cancel meanwhile.
 */
import { useRef } from 'react';
import type { DialogDetail } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { updateDialogInfo, uploadDialogAvatar } from '@/messaging/api/dialogs';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { downscalePicture } from '@/ui/downscalePicture';
import { FileChooser } from '@/ui/forms/FileChooser';
import { CameraIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';

/**
 * Filters what the file dialog offers. It is a hint to the browser, not a check of the file's
 * content.
 */
const PHOTO_TYPES = 'image/jpeg,image/png,image/gif,image/webp,image/heic,image/heif,image/avif';
/**
 * Limits handed to `downscalePicture` before each upload.
 */
const photoSize = { maxW: 900, maxH: 900, quality: 0.9 };

interface GroupPhotoFieldProps {
  detail: DialogDetail;
  /** Told when a new photo has been saved. */
  updated: string;
  /**
   * The form's own save is running. Photo changes wait for it, just as saving waits for an upload.
   */
  isSaving: boolean;
  isUploading: boolean;
  setUploading: (isUploading: boolean) => void;
}

/** Takes effect at once, apart from the rest of the form. */
export function GroupPhotoField(props: GroupPhotoFieldProps) {
  const { detail, updated, isSaving, isUploading, setUploading } = props;
  const { dialogId, avatarUrl, title } = detail;
  const chooser = useRef<HTMLInputElement>(null);
  const isBusy = isSaving || isUploading;
  // Opens the file dialog by clicking the input through its ref. Before the input is mounted the
  // ref is null and nothing happens.
  const choose = () => chooser.current?.click();

  // The caller supplies the request and both messages, and this supplies the order: block the
  // buttons, do the work, announce the change, report, unblock.
  async function change(failure: string, done: string, work: () => Promise<unknown>) {
    setUploading(true);
    const isDone = await attempt(failure, async () => {
      // Awaited first, so a failed request never reaches `dialogChanged` and nothing is announced
      // for a photo that was not saved.
      await work();
      await dialogChanged(dialogId);
    });
    // `attempt` gets the failure text and deals with that case, leaving only success to report
    // here.
    if (isDone) toast.success(done);
    setUploading(false);
  }

  return (
    <div className="flex items-center gap-4">
      <button
        type="button"
        className="group-photo"
        aria-label={
          avatarUrl ? translate('Change community photo') : translate('Add community photo')
        }
        disabled={isBusy}
        onClick={choose}
      >
        <Avatar src={avatarUrl} name={title} size={68} />
        <span className="group-photo-mark">
          {isUploading ? <Spinner size={14} /> : <CameraIcon size={14} />}
        </span>
      </button>
      <div className="min-w-0 grow">
        <p className="font-medium">{translate('Community photo')}</p>
        <p className="text-muted text-sm">
          {translate('JPEG, PNG, GIF, WebP, HEIC or AVIF · up to 5 MB')}
        </p>
        <p className="flex flex-wrap gap-2 pt-2">
          <Button size="sm" variant="secondary" disabled={isBusy} onClick={choose}>
            {avatarUrl ? translate('Change') : translate('Upload')}
          </Button>
          {avatarUrl && (
            <Button
              size="sm"
              variant="ghost"
              disabled={isBusy}
              onClick={() =>
                change(text('Could not remove photo'), text('Photo removed'), () =>
                  updateDialogInfo(dialogId, { avatarUrl: null }),
                )
              }
            >
              {translate('Remove')}
            </Button>
          )}
        </p>
      </div>
      <FileChooser
        ref={chooser}
        accept={PHOTO_TYPES}
        onChoose={(file) => {
          // Scaling runs inside the work, so a picture that cannot be scaled ends in the same
          // failure message as a failed upload.
          void change(text('Could not upload photo'), updated, async () =>
            uploadDialogAvatar(dialogId, await downscalePicture(file, photoSize)),
          );
        }}
      />
    </div>
  );
}
