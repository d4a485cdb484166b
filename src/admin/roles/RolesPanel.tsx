/*
 * Shows the roster of admins with their permissions, which an owner can switch and other viewers
 * can just read. A switch or a revocation goes through one function that marks the entry as busy,
 * waits for the request and asks for the roster again. The switches are drawn from that roster and
 * not from the click, so it takes the new answer to move them.
 */
import { useState } from 'react';
import { AccountLine, nameOf } from '@/admin/AccountLine';
import { adminApi } from '@/admin/adminApi';
import { NotLoaded } from '@/admin/NotLoaded';
import { useAnswer } from '@/admin/useAnswer';
import { describeApiError } from '@/api/errors';
import type { AdminEntry, AdminPermission, StaffRecord } from '@/contract/admin';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { changePermissions } from './changePermissions';
import { PermissionSwitches } from './PermissionSwitches';
import { askAndRevoke } from './revokeAdmin';

interface AdminProps {
  admin: AdminEntry;
  available: readonly AdminPermission[];
  /**
   * Tells about the viewer, not about the admin in this entry.
   */
  isOwner: boolean;
  /**
   * Shows a spinner and locks the controls of this entry; the other entries stay usable.
   */
  isChanging: boolean;
  onSwitch: (permission: AdminPermission, isGranted: boolean) => void;
  onRevoke: () => void;
}

function Admin({ admin, available, isOwner, isChanging, onSwitch, onRevoke }: AdminProps) {
  // Both halves are needed: an owner may edit admins but no fellow owner, and an admin may edit
  // nobody. Entries of admins that cannot be edited still show their switches, disabled.
  const isEditable = isOwner && admin.role !== 'owner';
  return (
    <li className="admin-entry">
      <div className="account-row">
        <AccountLine account={admin} />
        {isChanging && <Spinner />}
        {isEditable && (
          <Button variant="ghost" className="danger-word" disabled={isChanging} onClick={onRevoke}>
            {translate('Revoke')}
          </Button>
        )}
      </div>
      {admin.role === 'owner' ? (
        <p className="set-detail">
          {translate('Owners hold every capability and cannot be edited here.')}
        </p>
      ) : (
        <PermissionSwitches
          available={available}
          held={admin.permissions}
          disabled={!isEditable || isChanging}
          owner={nameOf(admin)}
          onSwitch={onSwitch}
        />
      )}
    </li>
  );
}

/** Everybody with rights on this server. Only owners change them. */
export function RolesPanel({ staff }: { staff: StaffRecord }) {
  useLanguage();
  // The id of the account being changed, or null when there is none.
  const [changing, setChanging] = useState<number | null>(null);
  const { data, error, isLoading, reload } = useAnswer('roster', adminApi.listAdmins, {
    onFailure: (failure) => toast.error('Could not load admins', describeApiError(failure)),
  });
  useKeptFocus(changing !== null);
  const isOwner = staff.role === 'owner';

  // The result of work is ignored on purpose of the reload below: even a declined question ends in
  // a fresh roster. Nothing is reported here, since attempt is given the failure text by the
  // callers.
  async function change(userId: number, work: () => Promise<boolean>) {
    setChanging(userId);
    await work();
    // Also after a failure. Its answer alone may have been lost: an admin would hold what the switch shows as taken away.
    reload();
    setChanging(null);
  }

  // A switch sends its one permission, for example { 'audit.view': false }. As changePermissions
  // reads the roster anew and applies just that, a page opened long ago does not overwrite what
  // another owner has granted since.
  return (
    <SettingsSection
      className="admin-wide"
      title={translate('Roles and permissions')}
      description={
        isOwner
          ? translate('Grant each moderator exactly the capabilities they need.')
          : translate('Only an owner can change what an admin may do.')
      }
    >
      {data === null && error === null && <Spinner className="mx-auto" size={24} />}
      {error !== null && <NotLoaded isLoading={isLoading} onRetry={reload} />}
      {data?.admins.length === 0 && <p>{translate('No administrators are configured.')}</p>}
      <ul className="admin-entries">
        {data?.admins.map((admin) => (
          <Admin
            key={admin.id}
            admin={admin}
            available={data.availablePermissions}
            isOwner={isOwner}
            isChanging={changing === admin.id}
            onSwitch={(permission, isGranted) =>
              change(admin.id, () =>
                attempt(text('Could not update permissions'), () =>
                  changePermissions(admin.id, { [permission]: isGranted }),
                ),
              )
            }
            onRevoke={() => change(admin.id, () => askAndRevoke(admin))}
          />
        ))}
      </ul>
    </SettingsSection>
  );
}
