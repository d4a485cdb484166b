/*
 * Lets somebody choose who sees their presence and profile details, and whether typing and read
 * signals are sent. usePrivacy supplies the values, the fields that are not saved yet and the
 * state of the read. Each control reports to change, which saves a single field at a time, and the
 * new value comes back through usePrivacy. Until the read has brought data, Awaited stands in
 * place of the controls.
 */
import type { Audience, PrivacyPreferences } from '@/contract/preferences';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { type PrivacyField, savePrivacy, usePrivacy } from '@/preferences/privacy';
import { Awaited } from '@/ui/controls/Awaited';
import { Notice } from '@/ui/controls/Notice';
import { SettingsRow } from '@/ui/forms/SettingsRow';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { Switch } from '@/ui/forms/Switch';
import { SecurityIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';

/**
 * The order here is the order in the list. The array is built once, when the module loads, so the
 * labels are only marked with text and are translated while drawing; translated here, they would
 * keep the language of that moment.
 */
const audiences: readonly { key: Audience; label: string }[] = [
  { key: 'everyone', label: text('Everyone') },
  { key: 'contacts', label: text('My contacts') },
  { key: 'nobody', label: text('Nobody') },
];

interface AudienceSelectProps {
  label: string;
  description: string;
  value: Audience;
  /**
   * Locks this one select, not the whole page.
   */
  disabled: boolean;
  onChange: (audience: Audience) => void;
}

/**
 * Keeps no state of its own: the select shows the value it is given, and a choice is only reported
 * upwards. The cast to Audience holds because the options are drawn from audiences and nothing
 * else.
 */
function AudienceSelect({ label, description, value, disabled, onChange }: AudienceSelectProps) {
  return (
    <SettingsRow label={label} description={description}>
      <select
        className="field"
        aria-label={label}
        value={value}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value as Audience)}
      >
        {audiences.map((audience) => (
          <option key={audience.key} value={audience.key}>
            {translate(audience.label)}
          </option>
        ))}
      </select>
    </SettingsRow>
  );
}

/**
 * The type parameter ties the value to its field, so an audience such as 'nobody' cannot be passed
 * for a field that holds a boolean.
 */
function change<Field extends PrivacyField>(field: Field, value: PrivacyPreferences[Field]): void {
  // attempt supplies the id of the user to save for. Nobody waits for the result, hence void; the
  // title is for the case that saving fails.
  void attempt('Privacy setting not saved', (userId) => savePrivacy(userId, field, value));
}

export function PrivacySettings() {
  useLanguage();
  const { privacy, unsaved, reading } = usePrivacy();
  // Builds the props that the audience rows have in common, to be spread into each. A row is
  // disabled only while its own field is unsaved: with lastSeen under way, bio can still be
  // changed. The union admits just the fields whose value is an audience; the two switches pass
  // their props themselves.
  const audience = (field: 'lastSeen' | 'onlineStatus' | 'profilePhoto' | 'bio') => ({
    value: privacy[field],
    disabled: unsaved[field] !== undefined,
    onChange: (value: Audience) => change(field, value),
  });
  // Whoever has chosen "Nobody" must not read "Everyone".
  if (reading.data === undefined) return <Awaited {...reading} />;
  // From here on privacy rests on data that was read. The hooks stand above the early return, so
  // their order is the same in both cases.
  return (
    <>
      <SettingsSection
        title={translate('Presence')}
        description={translate(
          'These rules are enforced by Osmire’s API and realtime presence service, across devices.',
        )}
      >
        <AudienceSelect
          label={translate('Last seen')}
          description={translate('Who can see when you were last active.')}
          {...audience('lastSeen')}
        />
        <AudienceSelect
          label={translate('Online status')}
          description={translate('Who can see your live online indicator.')}
          {...audience('onlineStatus')}
        />
        <Switch
          label={translate('Typing indicators')}
          description={translate(
            'When off, the server drops typing events from every signed-in device.',
          )}
          checked={privacy.typingIndicators}
          onChange={(on) => change('typingIndicators', on)}
        />
        <Switch
          label={translate('Read receipts')}
          description={translate(
            'Read messages normally without sending per-message seen timestamps.',
          )}
          checked={privacy.readReceipts}
          onChange={(on) => change('readReceipts', on)}
        />
      </SettingsSection>
      <SettingsSection
        title={translate('Profile visibility')}
        description={translate('Control which public profile fields other people receive.')}
      >
        <AudienceSelect
          label={translate('Profile photo & banner')}
          description={translate(
            'Hidden images are removed from profile and conversation API responses.',
          )}
          {...audience('profilePhoto')}
        />
        <AudienceSelect
          label={translate('Bio & personal details')}
          description={translate('Includes bio, status, birthday, website, location and pronouns.')}
          {...audience('bio')}
        />
      </SettingsSection>
      <SettingsSection title={translate('No phone-number exposure')}>
        <p className="set-detail">
          {translate(
            'Osmire accounts do not store or publish a phone number, so there is nothing to reveal.',
          )}
        </p>
      </SettingsSection>
      <Notice icon={<SecurityIcon />}>
        {translate(
          'Privacy updates apply server-side; another client cannot bypass them by ignoring the UI.',
        )}
      </Notice>
    </>
  );
}
