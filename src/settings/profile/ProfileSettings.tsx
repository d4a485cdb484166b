/*
 * Lets somebody edit their profile, and offers their link as a QR code and for sharing.
 * ProfileSettings keeps only the edits and lays them over the profile last read, so a fresh read
 * shows through in fields that nobody has touched. AboutYou reports each change upwards, where it
 * joins the edits. A submit sends the merged form and then drops the edits it carried. While an
 * edit remains, LeaveQuestion is mounted to guard the way out of the settings.
 */
import { useQuery } from '@tanstack/react-query';
import { type FormEvent, useEffect, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { latinField } from '@/account/entrance/entranceStyles';
import { personalLink, sharePersonalLink } from '@/account/personalLink';
import { updateProfile } from '@/account/profileApi';
import { repeatIfLost } from '@/api/askAgain';
import { chatColorChoices } from '@/conversation/appearance/chatAccent';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { ownProfileChanged } from '@/messaging/api/personChanged';
import type { Way } from '@/page/unsavedWork';
import { useAuthStore } from '@/session/authStore';
import { requireSession } from '@/session/session';
import { Awaited } from '@/ui/controls/Awaited';
import { Button } from '@/ui/controls/Button';
import { QrCode } from '@/ui/controls/QrCode';
import { ColorSwatches } from '@/ui/forms/ColorSwatches';
import { DateInput } from '@/ui/forms/DateInput';
import { FormField } from '@/ui/forms/FormField';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ShareIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { toast } from '@/ui/overlays/toast';
import { ProfileHeader } from './ProfileHeader';
import { type ProfileEdits, type ProfileForm, toForm, withoutSaved } from './profileForm';
import { profileQuery } from './uploadProfileImage';

/**
 * Used both to lead back to this section and to tell whether it has been reached.
 */
const PLACE = '/settings/profile';

/** While somebody looks at other settings, this section keeps what was typed. */
const leavesSettings = ({ to = '' }: Way) => !/^\/settings\b/.test(to);

async function saveProfile(userId: number, form: ProfileForm): Promise<void> {
  // Each request carries the whole form, so sending it again writes the same values.
  const saved = await repeatIfLost(() => updateProfile(form));
  // Looked up after the answer has come, since the session may have changed in the meantime. The
  // id is the one the save began with, so the answer is not put into the session of somebody else.
  const { user } = requireSession(userId);
  const { displayName, avatarUrl } = saved;
  // Takes the two values from the answer of the server, not from the form, and keeps the other
  // properties of the user as they are.
  useAuthStore.getState().setUser({ ...user, displayName, avatarUrl });
  // Not waited for, so the save counts as done without it.
  void ownProfileChanged(userId, saved);
}

/**
 * Draws the fields and reports what happens in them. The values belong to the parent; only the
 * mark of a running save is kept here.
 */
function AboutYou({
  form,
  change,
  onSave,
}: {
  form: ProfileForm;
  /**
   * Receives only the fields that changed, not the whole form.
   */
  change: (edit: ProfileEdits) => void;
  /**
   * Has to settle only when saving is over, because the button shows its loading state until then.
   */
  onSave: () => Promise<void>;
}) {
  const [isSaving, setSaving] = useState(false);
  // Makes the props for a text field. The name is the key in the form and also what
  // ProfileSettings looks for when it puts the focus into a field, so the two must stay the same.
  // The direction follows the text of each field by itself. Without a maxLength, as for the
  // birthday, no limit is set.
  const field = (name: keyof ProfileForm, maxLength?: number) => ({
    name,
    value: form[name],
    maxLength,
    dir: writingDirection(form[name]),
    // Typing in the bio reports { bio: '…' } and nothing else.
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  });

  // The form is noValidate, so the browser does not hold back a submit, for instance over a
  // website that is no complete URL.
  async function submit(event: FormEvent) {
    // Otherwise the browser would send the form itself and load a new page.
    event.preventDefault();
    // A second submit during a save would send another request beside the first.
    if (isSaving) return;
    setSaving(true);
    await onSave();
    setSaving(false);
  }

  return (
    <SettingsSection title={translate('About you')}>
      <form noValidate className="grid grid-cols-1 gap-4" onSubmit={submit}>
        <FormField label={translate('Display name')}>
          <TextInput {...field('displayName', 50)} autoComplete="name" />
        </FormField>
        <FormField
          label={translate('Status')}
          hint={translate('A short line shown on your profile')}
        >
          <TextInput
            {...field('statusMessage', 120)}
            placeholder={translate("What you're up to")}
          />
        </FormField>
        <FormField label={translate('Bio')}>
          <TextArea
            {...field('bio', 500)}
            rows={3}
            placeholder={translate('Tell people a little about yourself')}
          />
        </FormField>
        <fieldset className="form-field">
          <div className="flex min-h-6 items-center justify-between gap-4">
            <legend className="form-label">{translate('Profile color')}</legend>
            {form.accentColor !== '' && (
              <Button
                variant="ghost"
                size="sm"
                className="-my-2.5 text-accent-ink"
                onClick={() => change({ accentColor: '' })}
              >
                {translate('Reset')}
              </Button>
            )}
          </div>
          <ColorSwatches
            colors={chatColorChoices}
            value={form.accentColor}
            nameOf={(color) => translate('Use {0}', [color])}
            ownName={translate('Custom profile color')}
            onChoose={(accentColor) => change({ accentColor })}
          />
          <p className="form-detail">
            {translate('Tints your profile banner and highlights for everyone who views you')}
          </p>
        </fieldset>
        <div className="grid gap-4 sm:grid-cols-2">
          <FormField label={translate('Pronouns')}>
            <TextInput {...field('pronouns', 30)} placeholder={translate('they/them')} />
          </FormField>
          <FormField label={translate('Location')}>
            <TextInput {...field('location', 80)} />
          </FormField>
          <FormField label={translate('Website')}>
            <TextInput
              {...field('website', 200)}
              {...latinField}
              type="url"
              placeholder="https://"
            />
          </FormField>
          <FormField label={translate('Birthday')}>
            <DateInput {...field('birthday')} type="date" />
          </FormField>
        </div>
        <Button type="submit" className="justify-self-start" loading={isSaving}>
          {translate('Save changes')}
        </Button>
      </form>
    </SettingsSection>
  );
}

export function ProfileSettings() {
  useLanguage();
  const navigate = useNavigate();
  const profileRead = useQuery(profileQuery);
  const profile = profileRead.data;
  // Holds only fields that differ from the saved profile. An empty object means that nothing is
  // unsaved.
  const [edits, setEdits] = useState<ProfileEdits>({});
  const { pathname } = useLocation();
  /** The field that somebody goes on with. Another section may still stand in its place. */
  const [next, goOnWith] = useState<string>();
  // Waits for the path as well as the name, since the field can take the focus only once this
  // section is shown again. Clearing the name afterwards makes this happen once; left in place, it
  // would pull the focus back on every later return to the section.
  useEffect(() => {
    if (next === undefined || pathname !== PLACE) return;
    // When no element has that name, the focus stays where it is.
    document.getElementsByName(next)[0]?.focus();
    goOnWith(undefined);
  }, [next, pathname]);
  // Until then the empty section shows its cards.
  if (profile === undefined) return profileRead.isFetching ? null : <Awaited {...profileRead} />;
  const saved = toForm(profile);
  // Edits win over saved values: a saved { bio: 'a', location: 'b' } with the edit { bio: 'c' }
  // gives { bio: 'c', location: 'b' }.
  const form = { ...saved, ...edits };

  // Works with the form as it stood at the submit, both for sending and for clearing the edits. If
  // 'Hi' was sent and the bio has become 'Hi there' by the time the answer arrives, that edit is
  // kept.
  async function save() {
    const isDone = await attempt(text('Could not save profile'), async (userId) => {
      await saveProfile(userId, form);
      // What was typed while the request was under way is still to be saved.
      setEdits((present) => withoutSaved(present, form));
    });
    if (isDone) toast.success('Profile saved');
  }

  // Runs when somebody decides to stay. It returns to this section without adding an entry to the
  // history, then names the first unsaved field for the effect above. There is one, as the
  // question is mounted only while edits exist.
  function showUnsaved() {
    navigate(PLACE, { replace: true });
    goOnWith(Object.keys(edits)[0]);
  }

  // Going to another section of the settings raises no question, while a way without a target
  // counts as leaving. Each change is compared with the saved profile, so typing a field back to
  // its saved value removes the edit, and with the last edit the question goes too. The header
  // gets the merged name and color, so it shows them before they are saved.
  return (
    <>
      {Object.keys(edits).length > 0 && (
        <LeaveQuestion
          hasUnsaved={leavesSettings}
          onStay={showUnsaved}
          description={translate('Your changes to your profile are not saved yet.')}
        />
      )}
      <ProfileHeader
        profile={profile}
        displayName={form.displayName}
        accentColor={form.accentColor}
      />
      <AboutYou
        form={form}
        change={(edit) => setEdits((present) => withoutSaved({ ...present, ...edit }, saved))}
        onSave={save}
      />
      <SettingsSection
        title={translate('My QR code')}
        description={translate('Friends can scan this to find you by username.')}
      >
        <div className="grid justify-items-center gap-3 text-center">
          <span className="rounded-lg bg-white p-3">
            <QrCode value={personalLink(profile.username)} size={148} level="M" />
          </span>
          <bdi dir="ltr" className="font-semibold wrap-anywhere">
            @{profile.username}
          </bdi>
          <p className="text-muted text-sm">
            {translate('Scanning opens Osmire with your username ready to add in Contacts.')}
          </p>
          <Button
            variant="subtle"
            leftIcon={<ShareIcon />}
            onClick={() => sharePersonalLink(profile.username)}
          >
            {translate('Share my link')}
          </Button>
        </div>
      </SettingsSection>
    </>
  );
}
