import type { PlatformRole } from './users.ts';

/** In the order in which they are listed. */
export const adminPermissions = [
  'members.view',
  'members.moderate',
  'members.delete',
  'admins.manage',
  'content.moderate',
  'ai.configure',
  'ai.use',
  'audit.view',
] as const;
export type AdminPermission = (typeof adminPermissions)[number];

/** What a member of staff may do; an owner may do everything. */
export interface StaffRecord {
  id: number;
  username: string;
  role: 'owner' | 'admin';
  permissions: AdminPermission[];
  availablePermissions: AdminPermission[];
}

interface ListedAccount {
  id: number;
  username: string;
  displayName: string | null;
  avatarUrl: string | null;
  role: PlatformRole;
  lastIp: string | null;
}

export interface MemberSummary extends ListedAccount {
  bannedAt: string | null;
  joinedAt: string;
  lastSeenAt: string | null;
}

export interface MemberListPage {
  members: MemberSummary[];
  /** Over all pages. */
  total: number;
}

export interface MembershipEvent {
  id: number;
  event: string;
  dialogId: number;
  dialogTitle: string | null;
  actorUsername: string | null;
  createdAt: string;
}

export interface MemberDetailRecord {
  member: MemberSummary & {
    banReason: string | null;
    bio: string | null;
    dialogCount: number;
    messageCount: number;
    /** Only how many there are is shown. */
    devices: unknown[];
    permissions: AdminPermission[];
  };
  membershipHistory: MembershipEvent[];
}

export interface AdminEntry extends ListedAccount {
  role: 'owner' | 'admin';
  permissions: AdminPermission[];
}

export interface AdminRoster {
  admins: AdminEntry[];
  availablePermissions: AdminPermission[];
}

export interface AiAccessCandidate extends ListedAccount {
  granted: boolean;
}

export interface AiAccessGrant {
  userId: number;
  grantedAt: string;
  grantedByUsername: string | null;
}

export interface AiAccessList {
  /** False: the server offers no AI, whatever is granted. */
  enabled: boolean;
  candidates: AiAccessCandidate[];
  members: AiAccessGrant[];
}

export interface AuditEntry {
  id: number;
  action: string;
  actor_username: string;
  ip: string | null;
  target_type: string | null;
  target_id: number | null;
  created_at: string;
}

export interface AccountActionRequest {
  /** As somebody typed it, so that a slip hits nobody. */
  confirmUsername: string;
  /** Of a ban; stays with the staff. */
  reason?: string;
}

export interface SetPermissionsRequest {
  userId: number;
  /** All that the admin holds from now on. */
  permissions: AdminPermission[];
}
