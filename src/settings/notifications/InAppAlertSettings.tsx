/*
 * Shows what happens while the app is open: Do Not Disturb, message previews and the sound. The
 * values live in two stores, and the controls write straight back to them. Do Not Disturb is
 * chosen as a number of hours but kept as the time at which it ends, so the marked choice has to
 * be worked out from the time that is left.
 */
import { useEasyModeStore } from '@/appearance/easyModeStore';
import {
  playReceiveTone,
  type SoundStyle,
  setSoundStyle,
  useSoundStore,
} from '@/appearance/sounds';
import { formatClockTime } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { type Segment, SegmentedControl } from '@/ui/forms/SegmentedControl';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';

/**
 * Keys are strings, as the segments need them; they become numbers where they are used.
 */
type Quiet = 'off' | '1' | '8' | '24';

/** The keys are hours. */
const doNotDisturbOptions: readonly Segment<Quiet>[] = [
  { key: 'off', label: text('Off') },
  { key: '1', label: text('1 hour') },
  { key: '8', label: text('8 hours') },
  { key: '24', label: text('24 hours') },
];

const HOUR = 3_600_000;
/**
 * How far the remaining time may be from a full choice and still count as it, in milliseconds.
 */
const JUST_CHOSEN = 120_000;

/** The choice that was just made. Later the end says more than how long it once was. */
export function shownChoice(dndUntil: number | null, now: number): Quiet | null {
  // No end and an end that has passed both count as off.
  if (dndUntil === null || dndUntil <= now) return 'off';
  // With 8 hours chosen 30 seconds ago, 28,770,000 ms are left; that is 30,000 from 8 hours, so
  // `8` is marked. Five minutes after the choice the difference is 300,000 and nothing fits. `off`
  // becomes NaN, which is never less than the limit.
  const chosen = doNotDisturbOptions.find(
    ({ key }) => Math.abs(dndUntil - now - Number(key) * HOUR) < JUST_CHOSEN,
  );
  return chosen?.key ?? null;
}

const notificationSoundOptions: readonly Segment<SoundStyle>[] = [
  { key: 'pop', label: text('Pop') },
  { key: 'chime', label: text('Chime') },
  { key: 'pulse', label: text('Pulse') },
];

function NotificationSoundPicker() {
  const style = useSoundStore((state) => state.style);
  const label = translate('Notification sound');
  return (
    <div className="grid gap-2">
      <span className="font-medium">{label}</span>
      <SegmentedControl
        label={label}
        options={notificationSoundOptions}
        value={style}
        onChange={(chosen) => {
          // The tone is played without naming a style, so the choice is stored first and the tone
          // follows it.
          setSoundStyle(chosen);
          playReceiveTone();
        }}
      />
    </div>
  );
}

export function InAppAlertSettings() {
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const { dndUntil, setDnd, notifPreviews, setNotifPreviews } = useChatPrefsStore();
  // Null marks no segment, but the end is still shown. Whenever this is not `off`, `dndUntil` is a
  // time in the future, so there is an end to format.
  const choice = shownChoice(dndUntil, Date.now());
  return (
    <SettingsSection
      title={translate('In-app alerts')}
      description={translate('Banners and sounds while Osmire is open.')}
    >
      <div className="grid gap-2">
        <span className="font-medium">
          {translate('Do Not Disturb')}
          {choice !== 'off' && (
            <span className="text-muted">
              {' '}
              {translate('— until {0}', [formatClockTime(dndUntil)])}
            </span>
          )}
        </span>
        <SegmentedControl
          label={translate('Do Not Disturb')}
          options={doNotDisturbOptions}
          value={choice}
          onChange={(key) => setDnd(key === 'off' ? null : Number(key))}
        />
      </div>
      <Switch
        label={translate('Show message previews')}
        description={translate('Off = banners say “New message” instead of the decrypted text.')}
        checked={notifPreviews}
        onChange={setNotifPreviews}
      />
      {isSimple && (
        <p className="set-detail">{translate('When off, alerts only say “New message”.')}</p>
      )}
      <NotificationSoundPicker />
      {!isSimple && (
        <p className="set-detail">
          {translate('Tip: mute individual chats from the ⋯ menu on any conversation in the list.')}
        </p>
      )}
    </SettingsSection>
  );
}
