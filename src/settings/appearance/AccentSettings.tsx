/*
 * Lets the person choose the accent colour by a swatch or by sliders for hue and vibrance. All of
 * them write through setAccent to the theme store, and the pressed swatch and the slider positions
 * are read back from there, so no state is kept here and the controls agree with each other.
 */
import '@/ui/forms/swatches.css';
import { type Accent, defaultAccent } from '@/appearance/accent';
import { useThemeStore } from '@/appearance/themeStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { AppearanceSlider } from '@/ui/forms/AppearanceSlider';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { CheckIcon } from '@/ui/icons';

/**
 * h is a hue in degrees, s and l are percentages. The names are translated when drawn, so the list
 * can be a constant.
 */
const accentSwatches: readonly (Accent & { name: string })[] = [
  { name: text('Iris'), h: 256, s: 95, l: 70 },
  { name: text('Azure'), h: 211, s: 92, l: 60 },
  { name: text('Emerald'), h: 158, s: 70, l: 50 },
  { name: text('Amber'), h: 36, s: 95, l: 58 },
  { name: text('Rose'), h: 342, s: 88, l: 64 },
  { name: text('Cyan'), h: 190, s: 90, l: 56 },
  { name: text('Coral'), h: 14, s: 90, l: 64 },
  { name: text('Violet'), h: 286, s: 86, l: 68 },
];

/**
 * Seven stops, 60 degrees apart. 0 and 360 are the same red, so the track ends in the colour it
 * began with.
 */
const allHues = [0, 60, 120, 180, 240, 300, 360].map((hue) => `hsl(${hue} 90% 60%)`);

/**
 * Each slider spreads the shown colour and replaces one number: from Iris, moving the hue to 100
 * stores h 100, s 95, l 70. Lightness changes only with a swatch.
 */
export function AccentSettings() {
  const { accent, setAccent } = useThemeStore();
  // Nothing chosen yet: from the colour on the screen, the first touch changes no more than it says.
  const shown = accent ?? defaultAccent;
  return (
    <SettingsSection
      title={translate('Accent')}
      description={translate(
        'A single color threads through buttons, links, bubbles and highlights.',
      )}
    >
      <div className="swatches">
        {accentSwatches.map(({ name, h, s, l }) => {
          // Iris is pressed at hue 256 and vibrance 95; moving the hue to 257 releases it, and no
          // swatch is pressed.
          const isChosen = shown.h === h && shown.s === s;
          return (
            <button
              key={name}
              type="button"
              className="swatch"
              aria-label={translate(name)}
              title={translate(name)}
              aria-pressed={isChosen}
              style={{ color: `hsl(${h} ${s}% ${l}%)` }}
              onClick={() => setAccent({ h, s, l })}
            >
              {isChosen && <CheckIcon size={17} strokeWidth={3} />}
            </button>
          );
        })}
      </div>
      <AppearanceSlider
        label={translate('Hue')}
        value={shown.h}
        min={0}
        max={360}
        suffix="°"
        colors={allHues}
        onChange={(h) => setAccent({ ...shown, h })}
      />
      <AppearanceSlider
        label={translate('Vibrance')}
        value={shown.s}
        min={20}
        max={100}
        suffix="%"
        colors={[`hsl(${shown.h} 15% 55%)`, `hsl(${shown.h} 100% 55%)`]}
        onChange={(s) => setAccent({ ...shown, s })}
      />
    </SettingsSection>
  );
}
