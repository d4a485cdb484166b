/*
 * Draws the banner, face and names above the profile form, and uploads a picture as soon as a file
 * is chosen, without waiting for the form to be saved. A press on a picture clicks the file
 * chooser of the same kind, whose file goes to upload. The component remembers only which kinds
 * are under way; the pictures come from the profile it is given.
 */
import './profile.css';
import { useRef, useState } from 'react';
import type { Profile } from '@/contract/users';
import { profileBanner } from '@/conversation/profile/profileBanner';
import { translate } from '@/i18n/translate';
import { ownAddress } from '@/lib/ownAddress';
import { Avatar } from '@/ui/controls/Avatar';
import { Spinner } from '@/ui/controls/Spinner';
import { FileChooser } from '@/ui/forms/FileChooser';
import { CameraIcon } from '@/ui/icons';
import { type ProfileImage, uploadProfileImage } from './uploadProfileImage';

interface ProfileHeaderProps {
  profile: Profile;
  /** As they stand in the form, to be seen before they are saved. */
  displayName: string;
  accentColor: string;
}

/** The own profile as others see it. Its pictures change with a press. */
export function ProfileHeader({ profile, displayName, accentColor }: ProfileHeaderProps) {
  const { username, avatarUrl, bannerUrl } = profile;
  // A list, because avatar and banner may be uploading at the same time. Each kind disables only
  // its own button.
  const [uploading, setUploading] = useState<readonly ProfileImage[]>([]);
  const pickers = {
    avatar: useRef<HTMLInputElement>(null),
    banner: useRef<HTMLInputElement>(null),
  };

  async function upload(kind: ProfileImage, file: File) {
    // Both updates start from the present list, since uploads can overlap. If the avatar is done
    // while the banner still runs, ['avatar', 'banner'] becomes ['banner']; a list remembered from
    // the start of the upload could bring back or lose the other kind.
    setUploading((kinds) => [...kinds, kind]);
    await uploadProfileImage(file, kind);
    setUploading((kinds) => kinds.filter((each) => each !== kind));
  }

  // Placed beside the buttons and not within them, as HTML allows no input inside a button.
  const picker = (kind: ProfileImage) => (
    <FileChooser
      ref={pickers[kind]}
      accept="image/*"
      onChoose={(file) => void upload(kind, file)}
    />
  );
  // Hidden from screen readers, because the button around it already has a label.
  const hint = (kind: ProfileImage, words?: string) =>
    uploading.includes(kind) ? (
      <Spinner size={22} />
    ) : (
      <span className="own-profile-hint" aria-hidden="true">
        <CameraIcon size={18} />
        {words}
      </span>
    );
  // With neither an own banner address nor a color, the style stays undefined and the look is left
  // to the class.
  const hasBanner = ownAddress(bannerUrl) !== null || accentColor !== '';

  return (
    <section className="set-card own-profile">
      <button
        type="button"
        className="own-profile-banner"
        style={hasBanner ? profileBanner({ bannerUrl, accentColor, username }) : undefined}
        aria-label={translate('Change banner')}
        disabled={uploading.includes('banner')}
        onClick={() => pickers.banner.current?.click()}
      >
        {hint('banner', translate('Change banner'))}
      </button>
      <button
        type="button"
        className="own-profile-face"
        aria-label={translate('Change avatar')}
        disabled={uploading.includes('avatar')}
        onClick={() => pickers.avatar.current?.click()}
      >
        <Avatar src={avatarUrl} name={displayName || username} size={76} />
        {hint('avatar')}
      </button>
      {picker('banner')}
      {picker('avatar')}
      <p className="font-bold text-lg wrap-anywhere">
        <bdi>{displayName || username}</bdi>
      </p>
      <p className="text-muted text-sm wrap-anywhere">
        <bdi dir="ltr">@{username}</bdi>
      </p>
    </section>
  );
}
