/*
 * Lets the user pick what lies behind the app: a ready-made background or an own photo, with
 * switches that tie the accent colour to it. Ready-made ones go straight to the theme store, while
 * a photo first passes through keepOwnBackground, which shrinks it, stores it and reports the
 * outcome. The link with the accent runs both ways: one switch tints the app to the accent, and
 * one button takes the accent from the background.
 */
import { useRef, useState } from 'react';
import { accentFromBackground } from '@/appearance/accent';
import { backgroundPresets } from '@/appearance/backgrounds';
import { useThemeStore } from '@/appearance/themeStore';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { FileChooser } from '@/ui/forms/FileChooser';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { CheckIcon, ImagePlusIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { keepOwnBackground } from './ownBackground';

/**
 * Takes the theme as it is at the click, not as it was at the last render. Sync is turned on only
 * after the new accent is set; if finding the colour fails, neither setting changes.
 */
async function matchAccent(): Promise<void> {
  // The two setters are taken out by name, and what remains goes to accentFromBackground as the
  // theme.
  const { setAccent, setAccentSync, ...theme } = useThemeStore.getState();
  setAccent(await accentFromBackground(theme));
  setAccentSync(true);
  toast.success('Accent matched to your wallpaper');
}

/**
 * The tile for an own photo. The visible button forwards its click to the file input, so clicking
 * it while a photo is shown opens the chooser again to replace that photo.
 */
function PhotoTile() {
  const { background, customBg } = useThemeStore();
  const chooser = useRef<HTMLInputElement>(null);
  const [isBusy, setIsBusy] = useState(false);
  // Both conditions count: a photo can stay stored while a ready-made background is in use, and
  // then the tile is neither pressed nor filled with it.
  const isShown = background === 'custom' && customBg !== null;

  async function choose(file: File) {
    // Disables the tile and shows the spinner while the photo is decoded and encoded, so that a
    // second choice cannot start from here meanwhile.
    setIsBusy(true);
    // An unreadable photo or a full storage ends in a notice inside keepOwnBackground and not in a
    // rejection, so the line that ends the busy state is still reached in those cases.
    await keepOwnBackground(file);
    setIsBusy(false);
  }

  return (
    <>
      <button
        type="button"
        aria-pressed={isShown}
        disabled={isBusy}
        onClick={() => chooser.current?.click()}
      >
        <span
          className="own-photo"
          style={isShown ? { background: `url("${customBg}") center / cover`, color: '#fff' } : {}}
        >
          {isBusy && <Spinner size={19} />}
          {!isBusy && (isShown ? <CheckIcon size={18} /> : <ImagePlusIcon size={19} />)}
        </span>
        {translate('Photo')}
      </button>
      <FileChooser ref={chooser} accept="image/*" onChoose={choose} />
    </>
  );
}

export function BackgroundSettings() {
  const { background, setBackground, customBg, setCustomBg, accentSync, setAccentSync } =
    useThemeStore();
  // The button that removes the photo depends on customBg alone, so it is also offered while a
  // ready-made background is chosen and a photo is merely stored.
  return (
    <SettingsSection
      title={translate('Background')}
      description={translate(
        'The living liquid color field behind the app. Pick a mood or use your own photo.',
      )}
    >
      <div className="grounds">
        {backgroundPresets.map(({ id, name, swatch }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === background}
            onClick={() => setBackground(id)}
          >
            <span style={{ background: swatch }}>
              {id === background && <CheckIcon size={18} strokeWidth={2.6} />}
            </span>
            {translate(name)}
          </button>
        ))}
        <PhotoTile />
      </div>
      <Switch
        label={translate('Sync background with accent')}
        description={translate(
          'Tint the whole app — aurora, panels and bubbles — to your accent color.',
        )}
        checked={accentSync}
        onChange={setAccentSync}
      />
      <SettingsRow
        label={translate('Match accent to wallpaper')}
        description={translate(
          'Pull the accent color out of your background, then theme everything around it.',
        )}
      >
        <Button variant="secondary" onClick={matchAccent}>
          {translate('Match')}
        </Button>
      </SettingsRow>
      {customBg !== null && (
        <Button
          variant="ghost"
          className="justify-self-start text-danger"
          onClick={() => setCustomBg(null)}
        >
          {translate('Remove custom photo')}
        </Button>
      )}
    </SettingsSection>
  );
}
