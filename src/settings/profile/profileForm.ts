import type { Profile } from '@/contract/users';

export type ProfileForm = Record<
  | 'displayName'
  | 'statusMessage'
  | 'bio'
  | 'accentColor'
  | 'pronouns'
  | 'location'
  | 'website'
  | 'birthday',
  string
>;

export type ProfileEdits = Partial<ProfileForm>;

export const toForm = (profile: Profile): ProfileForm => ({
  displayName: profile.displayName ?? '',
  statusMessage: profile.statusMessage ?? '',
  bio: profile.bio ?? '',
  accentColor: profile.accentColor ?? '',
  pronouns: profile.pronouns ?? '',
  location: profile.location ?? '',
  website: profile.website ?? '',
  birthday: profile.birthday ?? '',
});

/**
 * Only what differs from the record counts as an edit: whatever else a newer record says shows at once, and what
 * somebody has typed stays.
 */
export function withoutSaved(edits: ProfileEdits, saved: ProfileForm): ProfileEdits {
  const changed = Object.entries(edits).filter(
    ([name, value]) => value !== saved[name as keyof ProfileForm],
  );
  return Object.fromEntries(changed);
}
