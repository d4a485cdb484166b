import { answerField } from '@/api/answerField';
import { repeatIfLost, repeatRemoval } from '@/api/askAgain';
import { apiDelete, apiGet, apiPost } from '@/api/client';
import type {
  AccountActionRequest,
  AdminPermission,
  AdminRoster,
  AiAccessList,
  AuditEntry,
  MemberDetailRecord,
  MemberListPage,
  SetPermissionsRequest,
} from '@/contract/admin';

const MOST_CANDIDATES = 200;

/** The address of a list, with those conditions that say something. */
function listPath(path: string, conditions: Record<string, string | number>): string {
  const said = Object.entries(conditions).filter(([, value]) => value !== '' && value !== 0);
  const query = new URLSearchParams(said.map(([name, value]) => [name, String(value)]));
  return query.size > 0 ? `${path}?${query}` : path;
}

const memberPath = (userId: number) => `/api/admin/members/${userId}`;

/**
 * What staff ask of the server; it checks every right itself. `ai/staffRecord.ts` has the one question that the rest
 * of the app asks, too.
 */
export const adminApi = {
  /** `offset` counts from 0. */
  listMembers: (search = '', limit = 0, offset = 0): Promise<MemberListPage> =>
    apiGet(listPath('/api/admin/members', { q: search.trim(), limit, offset })),

  getMember: (userId: number): Promise<MemberDetailRecord> => apiGet(memberPath(userId)),

  /** Ends all sessions of the account. The reason is for the audit log. */
  banMember: (userId: number, confirmUsername: string, reason: string): Promise<void> =>
    repeatIfLost(() =>
      apiPost(`${memberPath(userId)}/ban`, {
        confirmUsername,
        reason,
      } satisfies AccountActionRequest),
    ),

  unbanMember: (userId: number, confirmUsername: string): Promise<void> =>
    repeatIfLost(() =>
      apiDelete(`${memberPath(userId)}/ban`, { confirmUsername } satisfies AccountActionRequest),
    ),

  /** The server says how many uploaded files it has yet to remove. */
  deleteMember: (
    userId: number,
    confirmUsername: string,
  ): Promise<{ pendingMediaFiles?: number } | undefined> =>
    apiDelete(memberPath(userId), { confirmUsername } satisfies AccountActionRequest),

  listAdmins: (): Promise<AdminRoster> => apiGet('/api/admin/admins'),

  /** `permissions` is all that the admin holds from now on; `changePermissions` changes single ones. */
  setAdminPermissions: (userId: number, permissions: readonly AdminPermission[]): Promise<void> =>
    repeatIfLost(() =>
      apiPost('/api/admin/admins', {
        userId,
        permissions: [...permissions],
      } satisfies SetPermissionsRequest),
    ),

  revokeAdmin: (userId: number): Promise<unknown> =>
    repeatRemoval(() => apiDelete(`/api/admin/admins/${userId}`)),

  listAiAccess: (search = ''): Promise<AiAccessList> =>
    apiGet(listPath('/api/admin/ai-access', { limit: MOST_CANDIDATES, q: search.trim() })),

  /** The account may choose Osmire AI Pro from now on; what it uses stays its own choice. */
  grantAiAccess: (userId: number, note?: string): Promise<void> =>
    repeatIfLost(() =>
      apiPost(`/api/admin/ai-access/${userId}`, note === undefined ? {} : { note }),
    ),

  revokeAiAccess: (userId: number): Promise<unknown> =>
    repeatRemoval(() => apiDelete(`/api/admin/ai-access/${userId}`)),

  getAuditLog: (limit = 100): Promise<AuditEntry[]> =>
    answerField(apiGet(`/api/admin/audit?limit=${limit}`), 'entries'),
};
