/*
 * Shows a person as a picture, or as initials on a coloured gradient when there is no usable
 * picture. `MeasuredPicture` reports a picture that fails to load or is too large, and the failed
 * address is kept in state so that the initials take over. The presence dot is drawn independently
 * of which of the two is shown.
 */
import { type ComponentProps, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { MAX_FACE_PIXELS } from '@/lib/pictureSize';
import { classNames } from '@/ui/classNames';
import { initials, nameHue } from '@/ui/format';
import { useWhenConnected } from '@/ui/useWhenConnected';
import { MeasuredPicture } from './MeasuredPicture';

export interface AvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  src?: string | null;
  name?: string | null;
  size?: number;
  online?: boolean;
  showPresence?: boolean;
  ring?: boolean;
  /** Its name stands beside it, and need not be said twice. */
  isNamedBeside?: boolean;
}

export function Avatar({
  src,
  name,
  size = 40,
  online = false,
  showPresence = false,
  ring = false,
  isNamedBeside = false,
  className,
  style,
  ...rest
}: AvatarProps) {
  useLanguage();
  // Keeps the address and not a flag: a new `src` differs from it and is tried at once, without a
  // reset.
  const [failedSrc, setFailedSrc] = useState<string | null>(null);
  // Armed only while a failure is held; clearing it mounts the picture again for another attempt.
  useWhenConnected(failedSrc !== null, () => setFailedSrc(null));
  const hue = nameHue(name || 'user');
  // Follows the size but stays at least 8 pixels: 40 gives 11 (from 11.2), while 24 would give 7
  // and is raised to 8.
  const dot = Math.max(8, Math.round(size * 0.28));
  return (
    <span
      {...rest}
      className={classNames('avatar', ring && 'avatar-ring', className)}
      style={{ width: size, height: size, ...style }}
    >
      {src && src !== failedSrc ? (
        <MeasuredPicture
          src={src}
          alt={isNamedBeside ? '' : name || translate('Avatar')}
          loading="lazy"
          decoding="async"
          draggable={false}
          maxPixels={MAX_FACE_PIXELS}
          onError={() => setFailedSrc(src)}
        />
      ) : (
        // A picture, no text: neither copied with a conversation nor the name of a button.
        <span
          aria-hidden="true"
          className="avatar-initials"
          data-initials={initials(name)}
          style={{
            fontSize: Math.max(11, Math.round(size * 0.38)),
            backgroundImage: `linear-gradient(135deg, hsl(${hue} 72% 58%), hsl(${(hue + 38) % 360} 70% 46%))`,
          }}
        />
      )}
      {showPresence && (
        <span
          role="img"
          aria-label={online ? translate('Online') : translate('Offline')}
          className={classNames('avatar-presence', online && 'avatar-online')}
          style={{ width: dot, height: dot }}
        />
      )}
    </span>
  );
}
