/*
 * Describes a group's roles, rights, members and settings, and the requests that create groups or
 * channels and restrict a member. Only the role and the permissions are schemas that check data at
 * run time; the rest are plain types and check nothing that arrives.
 */
import * as v from 'valibot';
import type { PlatformRole } from './users.ts';

/**
 * A role outside the three becomes `member`, so its record stays readable and nobody turns into an
 * owner or admin by it.
 */
export const groupRole = v.fallback(v.picklist(['owner', 'admin', 'member']), 'member');
export type GroupRole = v.InferOutput<typeof groupRole>;

/**
 * Strict, with no defaults: in `dialogDetail` a single value that is not a boolean makes the whole
 * `myPermissions` undefined.
 */
export const permissions = v.object({
  sendMessages: v.boolean(),
  sendMedia: v.boolean(),
  addMembers: v.boolean(),
  pinMessages: v.boolean(),
  changeInfo: v.boolean(),
});
export type GroupPermission = keyof v.InferOutput<typeof permissions>;

export interface GroupMember {
  id: number;
  username: string;
  display_name: string | null;
  avatar_url: string | null;
  role: GroupRole;
  platformRole: PlatformRole;
  joinedAt: string | null;
  muted: boolean;
  permissions?: Record<GroupPermission, boolean>;
}

export type JoinPolicy = 'open' | 'approval' | 'closed';

export interface GroupSettings {
  availablePermissions: GroupPermission[];
  defaultPermissions: Partial<Record<GroupPermission, boolean>>;
  slowModeSeconds: 0 | 10 | 30 | 60 | 300 | 3600;
  joinPolicy: JoinPolicy;
}

/**
 * `Array.isArray` tells the two forms apart; the bare list carries no settings.
 */
export type GroupRoster = GroupMember[] | { members: GroupMember[]; settings: GroupSettings };

export interface MemberLogEntry {
  id: number;
  event: string;
  username: string;
  actorUsername?: string | null;
  createdAt: string;
}

export interface JoinRequest {
  /** The id of the account that asks. */
  id: number;
  username: string;
  displayName: string;
  avatarUrl: string | null;
}

export interface NewGroup {
  title: string;
  description?: string;
  participantUsernames: string[];
  publicUsername?: string;
  isPublic: boolean;
}

export interface NewChannel {
  title: string;
  description?: string;
  username?: string;
  isPublic: boolean;
}

/** `muteSeconds` 0 lifts a mute. */
export type MemberRestrictions =
  { muteSeconds: number } | { permissions: Partial<Record<GroupPermission, boolean>> };
