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
