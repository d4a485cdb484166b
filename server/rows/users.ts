import type { EncryptionMode, PlatformRole, ServerUser } from '../../src/contract/users.ts';
import { type Call, Refusal, requireUserId } from '../http.ts';
import { defineTable } from '../tables.ts';
import type { World } from '../world.ts';

/** Keys, devices, conversations and whatever else belongs to an account: tables of their own areas. */
export interface UserRow {
  id: number;
  username: string;
  displayName: string | null;
  avatarUrl: string | null;
  createdAt: string;
  /** Set when the last socket closes. */
  lastSeenAt: string | null;
  /** Always a confirmed one, in lower case. */
  email: string | null;
  platformRole: PlatformRole;
  encryptionMode: EncryptionMode;
  /** The consent to AI that was given at registration. */
  aiConsentVersion: string | null;
  bannedAt: string | null;
  /** Of the last sign-in. */
  lastIp?: string | null;
  /** Of the password, hexadecimal, as the client made them. */
  salt: string;
  verifier: string;
}

export const usersTable = defineTable<UserRow>('users');

export function findUser(world: World, userId: number): UserRow | undefined {
  return world.table(usersTable).get(userId);
}

/** With or without a leading "@", in either letter case. */
export function findUserByName(world: World, username: string): UserRow | undefined {
  const name = username.replace(/^@/, '').toLowerCase();
  return world.table(usersTable).find((user) => user.username.toLowerCase() === name);
}

export function findUserByEmail(world: World, email: string): UserRow | undefined {
  const address = normalizeEmail(email);
  return world.table(usersTable).find((user) => user.email === address);
}

/** The calling account; a banned one is refused everything. */
export function requireUser(call: Call): UserRow {
  const user = findUser(call.get('world'), requireUserId(call));
  if (user === undefined) throw new Refusal(401, 'Please sign in.');
  refuseBanned(user);
  return user;
}

export function refuseBanned(user: UserRow): void {
  if (user.bannedAt !== null) throw new Refusal(403, 'This account has been suspended.');
}

interface NewUser {
  username: string;
  displayName: string | null;
  email: string | null;
  encryptionMode: EncryptionMode;
  aiConsentVersion?: string | null;
  salt: string;
  verifier: string;
}

function isNamedOwner(username: string): boolean {
  const names = process.env.OSMIRE_OWNERS?.toLowerCase().split(/[\s,]+/) ?? [];
  return names.includes(username.toLowerCase());
}

/** Somebody has to run the server: whom its settings name, else the oldest account. */
export function appointOwners(world: World): void {
  const users = world.table(usersTable).all();
  const named = users.filter(({ username }) => isNamedOwner(username));
  const hasOwner = users.some(({ platformRole }) => platformRole === 'owner');
  const appointed = hasOwner || named.length > 0 ? named : users.slice(0, 1);
  for (const { id } of appointed) updateUser(world, id, { platformRole: 'owner' });
}

export function createUser(world: World, user: NewUser): UserRow {
  const users = world.table(usersTable);
  const id = users.nextId();
  return users.set(id, {
    id,
    aiConsentVersion: null,
    ...user,
    avatarUrl: null,
    createdAt: world.isoNow(),
    lastSeenAt: null,
    platformRole: users.size === 0 || isNamedOwner(user.username) ? 'owner' : 'user',
    bannedAt: null,
  });
}

export function normalizeEmail(email: string): string {
  return email.trim().toLowerCase();
}

export function updateUser(world: World, userId: number, change: Partial<UserRow>): UserRow {
  const user = findUser(world, userId);
  if (user === undefined) throw new Error(`There is no account ${userId}.`);
  return world.table(usersTable).set(userId, { ...user, ...change });
}

/** The account as its owner gets it; others never see the address. */
export function toServerUser(user: UserRow): ServerUser {
  return {
    id: user.id,
    username: user.username,
    display_name: user.displayName,
    avatar_url: user.avatarUrl,
    created_at: user.createdAt,
    email: user.email,
    email_verified: user.email !== null,
    platform_role: user.platformRole,
    encryption_mode: user.encryptionMode,
  };
}

type AccountCleanup = (world: World, userId: number) => void;
const cleanups = new Set<AccountCleanup>();

/** An area that keeps rows of accounts says here how they go when their account is deleted. */
export function whenAccountDeleted(cleanup: AccountCleanup): void {
  cleanups.add(cleanup);
}

export function deleteUser(world: World, userId: number): void {
  const wasOwner = findUser(world, userId)?.platformRole === 'owner';
  for (const cleanup of cleanups) cleanup(world, userId);
  world.table(usersTable).delete(userId);
  if (wasOwner) appointOwners(world);
}
