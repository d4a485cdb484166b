import './profileBanner.css';
import type { CSSProperties } from 'react';
import type { UserProfile } from '@/contract/users';
import { ownAddress } from '@/lib/ownAddress';
import { nameHue } from '@/ui/format';

const COLOR = /^#[0-9a-f]{6}$/i;

/** The ground behind a picture of somebody: their own banner, their colour, or one that follows from their name. */
export function profileBanner({
  bannerUrl,
  accentColor,
  username,
}: Pick<UserProfile, 'bannerUrl' | 'accentColor' | 'username'>): CSSProperties {
  const picture = ownAddress(bannerUrl);
  if (picture !== null) {
    // What others write reaches the style only inside quotes that it cannot close.
    const background = `url(${JSON.stringify(picture)})`;
    return { backgroundImage: background, backgroundSize: 'cover', backgroundPosition: 'center' };
  }
  const end = 'hsl(var(--accent))';
  if (accentColor && COLOR.test(accentColor)) {
    return {
      backgroundImage: `linear-gradient(135deg, ${accentColor}, ${accentColor}66 55%, ${end})`,
    };
  }
  const hue = nameHue(username || 'user');
  const next = (hue + 60) % 360;
  return {
    backgroundImage: `linear-gradient(135deg, hsl(${hue} 80% 52%), hsl(${next} 78% 44%) 55%, ${end})`,
  };
}
