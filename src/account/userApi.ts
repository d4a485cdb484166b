/*
 * Reads and changes the person's own profile, preferences and account, and reads other people's
 * profiles and presence. Most functions are a single request whose answer is unwrapped from its
 * envelope. Changing the password and deleting the account go further: they prove the password by
 * SRP, in which the server sets a challenge and receives a computed proof instead of the password.
 * For deletion the two halves are separate, so the result of `proveForDeletion` has to be carried
 * to `deleteAccount`.
 */
import { provePassword } from '@/account/password/passwordProof';
import {
  computeClientProof,
  computeVerifier,
  generateClientEphemeral,
  generateSalt,
  getSrpGroup,
} from '@/account/password/srp';
import { apiDelete, apiGet, apiPost, apiPut, apiUpload, type UploadOptions } from '@/api/client';
import { text } from '@/i18n/text';

export interface Profile {
  username: string;
  displayName: string | null;
  avatarUrl: string | null;
  bannerUrl: string | null;
  bio: string | null;
  statusMessage: string | null;
  pronouns: string | null;
  location: string | null;
  website: string | null;
  birthday: string | null;
  accentColor: string | null;
}

/** What another person's profile says beside the fields that they wrote themselves. */
export interface UserProfile extends Profile {
  id: number;
  contactName: string | null;
  platformRole: string | null;
  isOnline: boolean;
  lastSeenAt: string | null;
  createdAt: string;
}

export interface Presence {
  userId: number;
  isOnline: boolean;
  lastSeenAt: string | null;
}

export interface AccountInfo {
  createdAt: string;
  stats: { conversations: number; messages: number; contacts: number };
}

/** Sections of settings that follow the account from device to device; each has one writer. */
export interface Preferences {
  /**
   * Sections and fields are optional throughout because the same type describes both the stored
   * document and a partial change to it.
   */
  notifications?: {
    mutedDialogIds?: number[];
    dndUntil?: number | null;
    previews?: boolean;
    updatedAt?: number;
  };
  chat?: {
    archivedDialogIds?: number[];
    hiddenMessageIds?: number[];
    enterSends?: boolean;
    updatedAt?: number;
  };
  ai?: {
    enabled?: boolean;
    inlineCompletion?: boolean;
    backend?: 'device' | 'online';
    tone?: string;
    level?: number;
    updatedAt?: number;
  };
  /**
   * An open record: apart from `updatedAt`, its values are `unknown` and must be checked before
   * use.
   */
  appearance?: Record<string, unknown> & { updatedAt?: number };
  privacy?: {
    lastSeen?: string;
    onlineStatus?: string;
    bio?: string;
    profilePhoto?: string;
    readReceipts?: boolean;
    typingIndicators?: boolean;
  };
  zubi?: { game?: unknown; pet?: unknown; updatedAt?: number };
  /** Set by the server alone: the account's AI policy then decides, not the section `ai`. */
  osmireAiAccount?: boolean;
}

export async function getProfile(signal?: AbortSignal): Promise<Profile> {
  return (await apiGet<{ profile: Profile }>('/api/user/profile', { signal })).profile;
}

export async function getUserProfile(userId: number, signal?: AbortSignal): Promise<UserProfile> {
  const path = `/api/user/profile/${userId}`;
  return (await apiGet<{ profile: UserProfile }>(path, { signal })).profile;
}

/**
 * Resolves to the profile in the server's answer, not to the fields that were passed in.
 */
export async function updateProfile(fields: Partial<Profile>): Promise<Profile> {
  return (await apiPut<{ profile: Profile }>('/api/user/profile', fields)).profile;
}

/**
 * The image travels as a form, with `kind` under the name `type`. The result may be null, so a
 * caller cannot count on a URL.
 */
export function postProfileImage(
  file: File,
  kind: 'avatar' | 'banner',
  options?: UploadOptions,
): Promise<{ url: string } | null> {
  const form = new FormData();
  form.append('file', file);
  form.append('type', kind);
  return apiUpload('/api/user/upload-profile-image', form, options);
}

export async function getPreferences(signal?: AbortSignal): Promise<Preferences> {
  const path = '/api/user/preferences';
  return (await apiGet<{ preferences: Preferences }>(path, { signal })).preferences;
}

/** Takes only the sections and fields that change; answers the whole stored document. */
export async function updatePreferences(changes: Preferences): Promise<Preferences> {
  return (await apiPut<{ preferences: Preferences }>('/api/user/preferences', changes)).preferences;
}

export async function getPresences(): Promise<Presence[]> {
  return (await apiGet<{ presences: Presence[] }>('/api/user/presence')).presences;
}

export async function getAccountInfo(): Promise<AccountInfo> {
  return (await apiGet<{ account: AccountInfo }>('/api/user/account-info')).account;
}

export function exportAccountData(): Promise<unknown> {
  return apiPost('/api/user/export-data');
}

export interface PasswordChange {
  username: string;
  currentPassword: string;
  newPassword: string;
}

export async function changePassword({
  username,
  currentPassword,
  newPassword,
}: PasswordChange): Promise<void> {
  // The group is fetched once and used both for the proof of the old password and for the verifier
  // of the new one.
  const group = await getSrpGroup();
  await provePassword({
    group,
    identity: username,
    password: currentPassword,
    // What the server answers here comes back as the second argument of `finish`; that is how
    // `changeSessionId` gets from the challenge to the change itself.
    begin: (A) =>
      apiPost<{ salt: string; B: string; changeSessionId: string }>(
        '/api/user/change-password/challenge',
        { A },
      ),
    finish: async (M1, { changeSessionId }) => {
      // The verifier is computed from the user name, the new password and this salt, so salt and
      // verifier must be sent together: with any other salt the new password would not match it.
      // Proof and replacement go in one request, which leaves no state in which the old password
      // is proved but the new one still has to be sent.
      const newSalt = generateSalt();
      const newVerifier = await computeVerifier(username, newPassword, newSalt, group);
      return apiPost<{ M2: string }>('/api/user/change-password', {
        M1,
        changeSessionId,
        newSalt,
        newVerifier,
      });
    },
    refusal: text('Server identity could not be verified. Treat the password change as untrusted.'),
  });
}

export function requestDeleteChallenge(
  Ahex: string,
): Promise<{ salt: string; B: string; deleteSessionId: string }> {
  return apiPost('/api/user/account/delete-challenge', { A: Ahex });
}

/** The password's proof that `deleteAccount` wants; it serves once and for a short time. */
export async function proveForDeletion(
  username: string,
  password: string,
): Promise<{ M1hex: string; deleteSessionId: string }> {
  const group = await getSrpGroup();
  // The same ephemeral pair must serve the request and the proof. The server works with the public
  // half sent in the challenge, so a pair generated anew for `computeClientProof` would give a
  // proof that does not match.
  const ephemeral = generateClientEphemeral(group);
  const { salt, B, deleteSessionId } = await requestDeleteChallenge(ephemeral.Ahex);
  const { M1hex } = await computeClientProof({
    identity: username,
    password,
    saltHex: salt,
    ephemeral,
    Bhex: B,
    group,
  });
  return { M1hex, deleteSessionId };
}

/**
 * Both arguments must come from the same call of `proveForDeletion`, since the proof answers only
 * the challenge that this session id names.
 */
export async function deleteAccount(M1hex: string, deleteSessionId: string): Promise<void> {
  await apiDelete('/api/user/account', { M1: M1hex, deleteSessionId });
}
