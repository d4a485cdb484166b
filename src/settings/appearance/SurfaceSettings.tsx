/*
 * Chooses between frosted and solid surfaces and switches the liquid background and the interface
 * sounds. The surface settings live in the theme store, so presets and theme codes can change them
 * too; the sounds have a store of their own and stay out of both. The strength of the glass is
 * offered only while glass is on.
 */
import { playSendTone, setSoundsEnabled, useSoundStore } from '@/appearance/sounds';
import { type GlassLevel, useThemeStore } from '@/appearance/themeStore';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { type Segment, SegmentedControl } from '@/ui/forms/SegmentedControl';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';

/**
 * The two looks stand for one boolean in the store: isGlass is compared with it to mark the
 * pressed button, and is what a click writes. Exactly one of them is therefore pressed at a time.
 */
const surfaces = [
  {
    isGlass: true,
    name: text('Frosted'),
    detail: text('Translucent panes that blur what is behind them down to pure color.'),
  },
  {
    isGlass: false,
    name: text('Solid'),
    detail: text('Flat opaque surfaces, no borders, no blur. The fastest option.'),
  },
];

/**
 * The hint tells the cost or effect of a level beside its name. The level is a setting apart from
 * glass itself: choosing solid here hides this control but does not write another level.
 */
const glassLevelOptions: readonly Segment<GlassLevel>[] = [
  { key: 'low', label: text('Light'), hint: text('Fastest') },
  { key: 'medium', label: text('Regular'), hint: text('Balanced') },
  { key: 'high', label: text('Heavy'), hint: text('Most blur') },
];

/**
 * Turning sounds on answers with a sample tone; turning them off stays silent. The setting is
 * changed first, so that the tone is played with sounds already enabled.
 */
function changeSounds(on: boolean): void {
  setSoundsEnabled(on);
  if (on) playSendTone();
}

export function SurfaceSettings() {
  const { glass, setGlass, glassLevel, setGlassLevel, aurora, setAurora } = useThemeStore();
  // The selector limits this subscription to the one flag, so other changes in the sound store do
  // not render the section again.
  const hasSounds = useSoundStore(({ enabled }) => enabled);
  return (
    <SettingsSection
      title={translate('Surfaces')}
      description={translate('Frosted controls floating over a liquid color background.')}
    >
      <div className="surfaces">
        {surfaces.map(({ isGlass, name, detail }) => (
          <button
            key={name}
            type="button"
            aria-pressed={isGlass === glass}
            onClick={() => setGlass(isGlass)}
          >
            {translate(name)}
            <small>{translate(detail)}</small>
          </button>
        ))}
      </div>
      {glass && (
        <SegmentedControl
          label={translate('Glass level')}
          options={glassLevelOptions}
          value={glassLevel}
          onChange={setGlassLevel}
        />
      )}
      <Switch
        label={translate('Liquid background')}
        description={translate('The color field behind the interface.')}
        checked={aurora}
        onChange={setAurora}
      />
      <Switch
        label={translate('Interface sounds')}
        description={translate('Soft synthesized ticks when messages are sent and received.')}
        checked={hasSounds}
        onChange={changeSounds}
      />
    </SettingsSection>
  );
}
