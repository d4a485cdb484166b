import type { CSSProperties } from 'react';
import type { DialogWallpaper, WallpaperSettings } from '@/contract/wallpapers';
import { ownAddress } from '@/lib/ownAddress';
import { findWallpaperPreset } from './wallpaperPresets';

type Wallpaper = Partial<DialogWallpaper> | null | undefined;

const defaults: WallpaperSettings = { blur: 0, dim: 0.55, brightness: 100 };

/** What is no number takes its default. */
export function wallpaperSettings(wallpaper: Wallpaper): WallpaperSettings {
  const stored = wallpaper?.settings;
  const read = (name: keyof WallpaperSettings) =>
    typeof stored?.[name] === 'number' ? stored[name] : defaults[name];
  return { blur: read('blur'), dim: read('dim'), brightness: read('brightness') };
}

/** As a value for a style. The other person's app names the photo, so it comes from this server or not at all. */
export function photoImage(wallpaper: Wallpaper): string | null {
  const address = ownAddress(wallpaper?.imageUrl);
  return address && `url(${JSON.stringify(address)})`;
}

/** The ground behind the messages. A photo has a layer of its own. */
export function presetBackgroundStyle(wallpaper: Wallpaper): CSSProperties | undefined {
  if (wallpaper?.imageUrl) return { backgroundColor: 'transparent', backgroundImage: 'none' };
  return findWallpaperPreset(wallpaper?.preset)?.style;
}

/** The photo; undefined when there is none. */
export function wallpaperBackgroundStyle(wallpaper: Wallpaper): CSSProperties | undefined {
  const photo = photoImage(wallpaper);
  if (photo === null) return undefined;
  const { blur, dim, brightness } = wallpaperSettings(wallpaper);
  const shade = `rgb(0 0 0 / ${Math.min(1, Math.max(0, dim))})`;
  const filters = [
    blur !== 0 && `blur(${blur}px)`,
    brightness !== 0 && brightness !== 100 && `brightness(${brightness}%)`,
  ].filter(Boolean);
  return {
    backgroundImage: dim > 0 ? `linear-gradient(${shade}, ${shade}), ${photo}` : photo,
    backgroundSize: 'cover',
    backgroundPosition: 'center',
    backgroundRepeat: 'no-repeat',
    width: '100%',
    // The keyboard comes and goes without resizing the photo.
    height: 'var(--osmire-full-viewport-height, 100vh)',
    // A blurred edge stays outside the view.
    ...(filters.length > 0 && { filter: filters.join(' '), transform: 'scale(1.08)' }),
  };
}
