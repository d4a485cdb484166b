/*
 * Draws a conversation's wallpaper as two nested layers, the ground of the preset outside and the
 * photo inside, or nothing when it has neither.
 */
import './wallpaper.css';
import { ownAddress } from '@/lib/ownAddress';
import { useMeasuredAddress } from '@/ui/controls/MeasuredPicture';
import { useDialogWallpaper } from './dialogWallpaper';
import { presetBackgroundStyle, wallpaperBackgroundStyle } from './wallpaperStyles';

/** Behind the messages, and drawn apart from them: a slider changes only this. */
export function ConversationWallpaper({ dialogId }: { dialogId: number }) {
  const wallpaper = useDialogWallpaper(dialogId);
  // While this is false the photo's layer is left out, and only the ground is drawn.
  const isDrawn = useMeasuredAddress(ownAddress(wallpaper?.imageUrl)) !== null;
  const photo = isDrawn && wallpaperBackgroundStyle(wallpaper);
  const ground = presetBackgroundStyle(wallpaper);
  if (!photo && !ground) return null;
  return (
    <div className="wallpaper" style={ground} aria-hidden="true">
      {photo && <div style={photo} />}
    </div>
  );
}
