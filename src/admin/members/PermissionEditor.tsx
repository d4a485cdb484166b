/*
 * Collects switched permissions for one member and sends them together when they are saved. What
 * is shown is the member's stored permissions overlaid with the unsaved switches. Saving and
 * revoking share one path that locks the controls and tells the parent only after success.
 */
import { useState } from 'react';
import { changePermissions, type PermissionChange } from '@/admin/roles/changePermissions';
import { PermissionSwitches } from '@/admin/roles/PermissionSwitches';
import { askAndRevoke } from '@/admin/roles/revokeAdmin';
import type { AdminPermission, MemberDetailRecord } from '@/contract/admin';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';

interface PermissionEditorProps {
  member: MemberDetailRecord['member'];
  /**
   * The permissions that get a switch; others the member holds are not shown, and saving leaves
   * them alone.
   */
  available: readonly AdminPermission[];
  onChanged: () => void;
}

/** Makes a member an admin, or changes what an admin may do. Nothing is sent before it is saved. */
export function PermissionEditor({ member, available, onChanged }: PermissionEditorProps) {
  const { id, username } = member;
  const isAdmin = member.role === 'admin';
  // Holds just what was touched, so that changePermissions can leave the rest as the server has
  // it.
  const [switched, setSwitched] = useState<PermissionChange>({});
  const [isSaving, setSaving] = useState(false);
  useKeptFocus(isSaving);
  // A switched value wins over the stored one, and it takes ?? for a false to count. With ai.use
  // stored and { 'ai.use': false, 'audit.view': true } switched, the selection is audit.view
  // alone.
  const selection = available.filter(
    (permission) => switched[permission] ?? member.permissions.includes(permission),
  );

  // A false from work means failed or declined: onChanged is not called, and the unsaved switches
  // stay.
  async function run(work: () => Promise<boolean>) {
    setSaving(true);
    if (await work()) onChanged();
    setSaving(false);
  }

  async function save(): Promise<boolean> {
    const failure = text('Could not update permissions');
    const isSaved = await attempt(failure, () => changePermissions(id, switched));
    if (isSaved) {
      toast.success(translate('Administrative permissions saved for @{0}', [username]));
    }
    return isSaved;
  }

  // An empty selection cannot be saved; taking everything away is left to the revoke button, which
  // asks first.
  return (
    <section className="record-part">
      <h3>
        {isAdmin ? translate('Administrative permissions') : translate('Promote to administrator')}
      </h3>
      <p className="set-detail">
        {translate('Grant only the operational capabilities this account needs.')}
      </p>
      <PermissionSwitches
        available={available}
        held={selection}
        disabled={isSaving}
        onSwitch={(permission, isGranted) => setSwitched({ ...switched, [permission]: isGranted })}
      />
      <div className="record-buttons">
        <Button loading={isSaving} disabled={selection.length === 0} onClick={() => run(save)}>
          {translate('Save permissions')}
        </Button>
        {isAdmin && (
          <Button
            variant="ghost"
            className="danger-word"
            disabled={isSaving}
            onClick={() => run(() => askAndRevoke(member))}
          >
            {translate('Revoke admin')}
          </Button>
        )}
      </div>
    </section>
  );
}
