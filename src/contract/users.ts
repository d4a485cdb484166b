export type PlatformRole = 'owner' | 'admin' | 'user';
export type EncryptionMode = 'standard' | 'secure';

export interface CurrentUser {
  id: number;
  username: string;
  displayName: string | null;
  avatarUrl: string | null;
  /** A passkey sign-in answers neither this nor the encryption mode. */
  createdAt?: string;
  email: string | null;
  emailVerified: boolean;
  platformRole: PlatformRole;
  encryptionMode?: EncryptionMode;
}

export interface ServerUser {
  id: number;
  username: string;
  display_name?: string | null;
  avatar_url?: string | null;
  created_at: string;
  email?: string | null;
  email_verified?: boolean;
  platform_role?: string | null;
  encryption_mode?: string;
}

function toPlatformRole(role: string | null | undefined): PlatformRole {
  return role === 'owner' || role === 'admin' ? role : 'user';
}

export function toCurrentUser(user: ServerUser): CurrentUser {
  return {
    id: user.id,
    username: user.username,
    displayName: user.display_name ?? null,
    avatarUrl: user.avatar_url ?? null,
    createdAt: user.created_at,
    email: user.email ?? null,
    emailVerified: user.email_verified === true,
    platformRole: toPlatformRole(user.platform_role),
    encryptionMode: user.encryption_mode === 'standard' ? 'standard' : 'secure',
  };
}

/** A user found by search, with the server's snake_case fields. */
export interface UserSearchHit {
  id: number;
  username: string;
  display_name: string | null;
  avatar_url: string | null;
  platform_role: PlatformRole;
  contact_alias: string | null;
}

export interface Contact {
  /** The id of the account. */
  id: number;
  username: string;
  alias: string;
  avatarUrl: string | null;
  platformRole: PlatformRole;
}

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
