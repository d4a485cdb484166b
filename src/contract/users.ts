/*
 * Describes accounts as the client sees them: the signed-in one, search hits, contacts, profiles
 * and presence. A `CurrentUser` comes about in two ways: `currentUser` checks data that already
 * has camelCase fields, while `toCurrentUser` maps the snake_case `ServerUser` to the same shape.
 * Both turn an unknown role into `user`, but they differ on a missing encryption mode. The other
 * interfaces are types alone, with no check at run time.
 */
import * as v from 'valibot';
import { flag, id, nullableText, optionalText } from './fields.ts';

/**
 * An unknown or missing role becomes `user` instead of failing the whole account, so a new role
 * name never grants more rights here.
 */
export const platformRole = v.fallback(v.picklist(['owner', 'admin', 'user']), 'user');
export type PlatformRole = v.InferOutput<typeof platformRole>;
const encryptionMode = v.picklist(['standard', 'secure']);
export type EncryptionMode = v.InferOutput<typeof encryptionMode>;

export const currentUser = v.object({
  id,
  username: v.string(),
  displayName: nullableText,
  avatarUrl: nullableText,
  /** A passkey sign-in answers neither this nor the encryption mode. */
  createdAt: optionalText,
  email: nullableText,
  emailVerified: flag,
  platformRole,
  encryptionMode: v.fallback(v.optional(encryptionMode), undefined),
});
/** The account that is signed in. */
export interface CurrentUser extends v.InferOutput<typeof currentUser> {}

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

/**
 * The same rule as the fallback of `platformRole`: just the two exact strings pass, so null,
 * undefined or `Admin` gives `user`.
 */
function toPlatformRole(role: string | null | undefined): PlatformRole {
  return role === 'owner' || role === 'admin' ? role : 'user';
}

/**
 * Missing names, pictures and email become null, and only a literal true counts as verified. Any
 * mode but `standard`, even an absent one, becomes `secure`, whereas the schema would leave it
 * undefined.
 */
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
  platformRole: PlatformRole | null;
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
