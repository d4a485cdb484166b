/*
 * Shows the photo of a bot with buttons to add, change or remove it. A chosen file goes through
 * prepareBotPhoto, and the resulting string is handed to onChange; the avatar itself lives with
 * the parent. Two local flags cover the time between: one while a photo is being prepared, one
 * after that has failed.
 */
import { useRef, useState } from 'react';
import type { BotAppearance } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { FileChooser } from '@/ui/forms/FileChooser';
import { TrashIcon } from '@/ui/icons';
import { photoTypes, prepareBotPhoto } from './prepareBotPhoto';

interface BotPhotoFieldProps {
  name: string;
  appearance: BotAppearance;
  /**
   * A string is a newly prepared photo, null removes the current one.
   */
  onChange: (avatar: string | null) => void;
  readOnly: boolean;
}

export function BotPhotoField({ name, appearance, onChange, readOnly }: BotPhotoFieldProps) {
  useLanguage();
  // Lets the styled button open the file dialog by clicking the input of FileChooser.
  const chooser = useRef<HTMLInputElement>(null);
  const [isPreparing, setPreparing] = useState(false);
  const [isRefused, setRefused] = useState(false);

  async function choose(file: File) {
    setPreparing(true);
    // Clears the notice about an earlier file, so that it does not stand beside a new attempt.
    setRefused(false);
    try {
      // This onChange belongs to the render in which the file was chosen, even if the parent has
      // rendered again since. The parent must therefore look up its current state when called.
      onChange(await prepareBotPhoto(file));
    } catch {
      // Failures get the same message whatever their cause, and the previous photo stays in place.
      setRefused(true);
    } finally {
      setPreparing(false);
    }
  }

  return (
    <>
      <div className="bot-photo">
        <BotAvatar bot={{ name, appearance }} size={72} badge={false} />
        <div className="bot-photo-words">
          <b>{translate('Profile photo')}</b>
          <p className="set-detail">{translate('A face for your bot. PNG, JPEG or WebP.')}</p>
        </div>
        <div className="bot-photo-actions">
          <Button
            variant="secondary"
            disabled={readOnly}
            loading={isPreparing}
            onClick={() => chooser.current?.click()}
          >
            {appearance.avatar ? translate('Change photo') : translate('Add photo')}
          </Button>
          {appearance.avatar && (
            <IconButton
              size="lg"
              label={translate('Remove photo')}
              disabled={readOnly || isPreparing}
              onClick={() => onChange(null)}
            >
              <TrashIcon />
            </IconButton>
          )}
        </div>
        <FileChooser ref={chooser} accept={photoTypes.join(',')} onChoose={choose} />
      </div>
      {isRefused && (
        <p role="alert" className="text-danger text-sm">
          {translate('Choose a PNG, JPEG or WebP photo smaller than 10 MB.')}
        </p>
      )}
    </>
  );
}
