/*
 * Lets one choose a wallpaper by category or from a file, and adjust a photo once there is one.
 * The wallpaper comes from the parent and changes go back through callbacks, so only the open
 * category is kept here. The sliders send complete settings, the tiles an id or a file. Matching
 * the app's accent goes past the parent and writes to the theme store directly.
 */
import { useId, useRef, useState } from 'react';
import { accentFromImage } from '@/appearance/accent';
import { useThemeStore } from '@/appearance/themeStore';
import type { DialogWallpaper, WallpaperSettings } from '@/contract/wallpapers';
import { translate } from '@/i18n/translate';
import { ownAddress } from '@/lib/ownAddress';
import { Button } from '@/ui/controls/Button';
import { useMeasuredAddress } from '@/ui/controls/MeasuredPicture';
import { Spinner } from '@/ui/controls/Spinner';
import { TabBar } from '@/ui/controls/TabBar';
import { AppearanceSlider } from '@/ui/forms/AppearanceSlider';
import { FileChooser } from '@/ui/forms/FileChooser';
import { Switch } from '@/ui/forms/Switch';
import { CheckIcon, ImagePlusIcon, PaletteIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { wallpaperCategories, wallpaperPresets } from './wallpaperPresets';
import { photoImage, wallpaperSettings } from './wallpaperStyles';

/**
 * Handles its own failures and ends in a toast either way, so the click handler can drop the
 * promise.
 */
async function matchAppAccent(photo: string): Promise<void> {
  try {
    const accent = await accentFromImage(photo);
    // Reading the store comes after the image has been read: when that throws, neither the accent
    // nor its sync has been touched.
    const { setAccent, setAccentSync } = useThemeStore.getState();
    setAccent(accent);
    setAccentSync(true);
    toast.success('App accent matched to this wallpaper');
  } catch {
    toast.error('Could not read the image colors');
  }
}

interface WallpaperTabProps {
  /**
   * Undefined while there is no record to show; the sliders' values then come from the defaults.
   */
  wallpaper: DialogWallpaper | undefined;
  /**
   * Disables the tiles but not the sliders, which can go on moving during a save.
   */
  isBusy: boolean;
  isForAll: boolean;
  /** Missing where the choice is one's own in any case. */
  onForAll: ((isForAll: boolean) => void) | undefined;
  onPreset: (id: string) => void;
  onPhoto: (file: File) => void;
  /**
   * Gets all three settings each time, not only the one that moved.
   */
  onMove: (settings: WallpaperSettings) => void;
}

export function WallpaperTab(props: WallpaperTabProps) {
  const { wallpaper, isBusy, isForAll, onForAll, onPreset, onPhoto, onMove } = props;
  const panelId = useId();
  // The file input is opened by the custom tile through this ref, so the tile can look like its
  // neighbours and the input needs no place of its own.
  const chooser = useRef<HTMLInputElement>(null);
  // Holds the entry of the list and not its id, because the tab bar compares entries and the panel
  // reads both id and label. It starts at the first entry each time the tab is mounted, whatever
  // preset is in use.
  const [category, setCategory] = useState<(typeof wallpaperCategories)[number]>(
    wallpaperCategories[0],
  );
  // Null when there is no photo or its address is not accepted. The custom tile then shows an
  // icon, and the section for adjusting is missing.
  const photo = ownAddress(wallpaper?.imageUrl);
  // A photo may be known and not drawn yet. Its tile is then already pressed but has no picture,
  // and the accent cannot be matched.
  const isDrawn = useMeasuredAddress(photo) !== null;
  // Always complete, since gaps take their defaults. Dim is a fraction here and a percentage on
  // its slider: 0.55 is shown as 55, and moving to 60 sends 0.6. Rounding hides the remainder that
  // multiplying a fraction can leave.
  const settings = wallpaperSettings(wallpaper);
  // Lays the one changed value over the rest. With blur 0, dim 0.55 and brightness 100, moving
  // blur to 8 sends 8, 0.55 and 100, so the other two survive the save.
  const move = (change: Partial<WallpaperSettings>) => onMove({ ...settings, ...change });
  return (
    <>
      <TabBar
        label={translate('Wallpaper')}
        tabs={wallpaperCategories}
        selected={category}
        onSelect={setCategory}
        controls={panelId}
      />
      <div
        id={panelId}
        className="wallpaper-tiles"
        role="tabpanel"
        aria-label={translate(category.label)}
      >
        {wallpaperPresets
          .filter(({ cat }) => cat === category.id)
          .map(({ id, name, swatch }) => {
            // A photo wins over a preset, so no preset is marked while one is set, even if the
            // record still names it.
            const isActive = photo === null && wallpaper?.preset === id;
            return (
              <button
                key={id}
                type="button"
                className="wallpaper-tile"
                style={swatch}
                aria-pressed={isActive}
                disabled={isBusy}
                onClick={() => onPreset(id)}
              >
                {isActive && <CheckIcon className="wallpaper-check" size={14} strokeWidth={3} />}
                <span>{translate(name)}</span>
              </button>
            );
          })}
        <button
          type="button"
          className="wallpaper-tile wallpaper-own"
          style={{ backgroundImage: (isDrawn && photoImage(wallpaper)) || undefined }}
          aria-pressed={photo !== null}
          disabled={isBusy}
          onClick={() => chooser.current?.click()}
        >
          {photo === null && (isBusy ? <Spinner size={22} /> : <ImagePlusIcon size={22} />)}
          <span>{translate('Custom')}</span>
        </button>
        <FileChooser ref={chooser} accept="image/*" onChoose={onPhoto} />
      </div>
      {photo !== null && (
        <section className="adjust-photo">
          <header>
            <h3 className="font-semibold">{translate('Adjust photo')}</h3>
            <Button
              size="sm"
              variant="subtle"
              leftIcon={<PaletteIcon />}
              disabled={!isDrawn}
              onClick={() => matchAppAccent(photo)}
            >
              {translate('Match app accent')}
            </Button>
          </header>
          <AppearanceSlider
            label={translate('Blur')}
            value={settings.blur}
            min={0}
            max={24}
            suffix="px"
            onChange={(blur) => move({ blur })}
          />
          <AppearanceSlider
            label={translate('Darken')}
            value={Math.round(settings.dim * 100)}
            min={0}
            max={90}
            suffix="%"
            onChange={(percent) => move({ dim: percent / 100 })}
          />
          <AppearanceSlider
            label={translate('Brightness')}
            value={settings.brightness}
            min={50}
            max={130}
            suffix="%"
            onChange={(brightness) => move({ brightness })}
          />
        </section>
      )}
      {onForAll && (
        <Switch
          label={translate('Apply for both participants')}
          description={translate('Set this wallpaper for everyone in the chat.')}
          checked={isForAll}
          onChange={onForAll}
        />
      )}
    </>
  );
}
