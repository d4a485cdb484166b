/*
 * Edits how conversations look and how the composer behaves, with two sample bubbles on top to
 * judge the result by. Looks come from the theme store, the Enter key from the chat preferences,
 * and the typing indicator from the privacy settings, which are saved for a user. The samples get
 * no values from here: they carry the bubble classes and take their shape from the styles.
 */
import {
  type BubbleStyle,
  type Density,
  type TextScale,
  useThemeStore,
} from '@/appearance/themeStore';
import { text } from '@/i18n/text';
import { formatNumber, translate } from '@/i18n/translate';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { savePrivacy, usePrivacy } from '@/preferences/privacy';
import { RangeSlider } from '@/ui/forms/RangeSlider';
import { type Segment, SegmentedControl } from '@/ui/forms/SegmentedControl';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { attempt } from '@/ui/overlays/attempt';

/**
 * The keys are what the store keeps and what a theme code carries; the labels can change freely.
 * 'XL' skips text() because it reads the same in each language.
 */
const textScales: readonly Segment<TextScale>[] = [
  { key: 'sm', label: text('Small') },
  { key: 'md', label: text('Default') },
  { key: 'lg', label: text('Large') },
  { key: 'xl', label: 'XL' },
];
const bubbleStyles: readonly Segment<BubbleStyle>[] = [
  { key: 'gradient', label: text('Gradient') },
  { key: 'solid', label: text('Solid') },
  { key: 'glass', label: text('Blurred') },
];
const densities: readonly Segment<Density>[] = [
  { key: 'cozy', label: text('Cozy') },
  { key: 'compact', label: text('Compact') },
];

/**
 * These two switches sit under chat style but are no part of the theme, so presets and theme codes
 * leave them as they are.
 */
function ComposerBehaviourSettings() {
  const { enterSends, setEnterSends } = useChatPrefsStore();
  // The typing switch shows the value from usePrivacy and keeps no copy of its own, so it moves
  // when that value changes and not merely because it was clicked. Saving needs a user id, which
  // attempt supplies along with the message for a failure.
  const { privacy } = usePrivacy();
  return (
    <>
      <Switch
        label={translate('Enter key sends')}
        description={translate('Off = Enter makes a new line; Ctrl+Enter sends.')}
        checked={enterSends}
        onChange={setEnterSends}
      />
      <Switch
        label={translate('Show when I’m typing')}
        description={translate('Off = others never see your “typing…” indicator.')}
        checked={privacy.typingIndicators}
        onChange={(on) =>
          attempt('Could not save that', (userId) => savePrivacy(userId, 'typingIndicators', on))
        }
      />
    </>
  );
}

export function ChatStyleSettings() {
  // Taken as one object because nearly each control needs a value and its setter from it.
  const theme = useThemeStore();
  // Roundness is stored as a factor and shown in pixels of a 16px base: 0.8 gives 12.8 and reads
  // 13px, and the ends 0.6 and 1.6 read 10px and 26px. One step of 0.05 is 0.8px, so neighbours
  // can show the same number: 0.6 and 0.65 both read 10px. The upper end matches the limit that an
  // imported theme code is held to.
  return (
    <SettingsSection
      title={translate('Chat style')}
      description={translate('Shape the conversation exactly how you like it — applied live.')}
    >
      <div className="grid gap-1.5">
        <div className="bubble bubble-in">{translate('This is how messages look')}</div>
        <div className="bubble bubble-out">{translate('Looking sharp ✨')}</div>
      </div>
      <SettingsRow label={translate('Message text size')}>
        <SegmentedControl
          label={translate('Message text size')}
          options={textScales}
          value={theme.textScale}
          onChange={theme.setTextScale}
        />
      </SettingsRow>
      <SettingsRow label={translate('Your bubble style')}>
        <SegmentedControl
          label={translate('Your bubble style')}
          options={bubbleStyles}
          value={theme.bubbleStyle}
          onChange={theme.setBubbleStyle}
        />
      </SettingsRow>
      <RangeSlider
        label={translate('Corner roundness')}
        name={translate('Bubble corner roundness')}
        shown={`${formatNumber(Math.round(theme.bubbleRadius * 16))}px`}
        value={theme.bubbleRadius}
        min={0.6}
        max={1.6}
        step={0.05}
        onChange={theme.setBubbleRadius}
      />
      <SettingsRow label={translate('Chat list density')}>
        <SegmentedControl
          label={translate('Chat list density')}
          options={densities}
          value={theme.density}
          onChange={theme.setDensity}
        />
      </SettingsRow>
      <ComposerBehaviourSettings />
    </SettingsSection>
  );
}
