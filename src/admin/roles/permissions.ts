/*
 * Gives the words for a permission: a label and a hint, kept in English and translated when they
 * are asked for. The Record type makes the compiler demand an entry for each permission in the
 * contract.
 */
import type { AdminPermission } from '@/contract/admin';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';

/** In English. */
const adminPermissionCatalog: Readonly<Record<AdminPermission, { label: string; hint: string }>> = {
  'members.view': {
    label: text('View members'),
    hint: text('Read the member directory and membership history'),
  },
  'members.moderate': {
    label: text('Moderate members'),
    hint: text('Restrict or suspend accounts'),
  },
  'members.delete': {
    label: text('Delete members'),
    hint: text('Permanently remove accounts and their content'),
  },
  'admins.manage': {
    label: text('Manage admins'),
    hint: text('See the admin roster (granting stays owner-only)'),
  },
  'content.moderate': {
    label: text('Moderate content'),
    hint: text('Remove reported content'),
  },
  'ai.configure': {
    label: text('Configure Osmire AI Pro'),
    hint: text('Choose who may use Osmire AI Pro'),
  },
  'ai.use': {
    label: text('Use Osmire AI'),
    hint: text('Invoke @ai inside a chat'),
  },
  'audit.view': {
    label: text('View audit log'),
    hint: text('Read the record of privileged actions'),
  },
};

/** A newer server may have permissions that this app has no words for. */
export function describePermission(permission: AdminPermission): { label: string; hint?: string } {
  // The type adds undefined, which the Record type rules out, because a value from the server can
  // lie outside the contract.
  const known: { label: string; hint: string } | undefined = adminPermissionCatalog[permission];
  // The raw name serves as the label, so the permission can still be shown and switched.
  if (known === undefined) return { label: permission };
  // Translating here and not in the catalog lets the words follow the language at the time of the
  // call.
  return { label: translate(known.label), hint: translate(known.hint) };
}
