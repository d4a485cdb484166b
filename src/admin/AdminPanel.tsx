/*
 * Asks the server for the viewer's own staff record and picks between a spinner, a refusal, a
 * notice with a retry and the console. The record is handed down as a prop: its permissions decide
 * which tabs are offered, and the chosen view gets the same record to decide what it offers
 * inside. The console keeps the id of the chosen tab and mounts one view at a time. The card for
 * the training studio is a second way to that tab and disappears while the tab is open.
 */
import './admin.css';
import { type ComponentType, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { getAdminMe } from '@/ai/staffRecord';
import { isApiError } from '@/api/errors';
import type { AdminPermission, StaffRecord } from '@/contract/admin';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';
import { Spinner } from '@/ui/controls/Spinner';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { ForwardArrowIcon, OwnerIcon, SecurityIcon, TrainingIcon } from '@/ui/icons';
import { AuditLogPanel } from './AuditLogPanel';
import { AiProAccessPanel } from './ai-access/AiProAccessPanel';
import { MemberDirectory } from './members/MemberDirectory';
import { NotLoaded } from './NotLoaded';
import { describePermission } from './roles/permissions';
import { RolesPanel } from './roles/RolesPanel';
import { trainingStudioScreen } from './training/studio/trainingStudioScreen';
import { useAnswer } from './useAnswer';

interface ConsoleTab extends Tab {
  /** The server refuses everything in it to those who lack this. Without one, all staff may use it. */
  permission?: AdminPermission;
  View: ComponentType<{ staff: StaffRecord }>;
}

function TrainingTab() {
  return (
    <ScreenOnDemand
      screen={trainingStudioScreen}
      meanwhile={<RouteFallback label={translate('Loading training studio…')} />}
    />
  );
}

/**
 * Has a name of its own because the console compares with it by reference and takes its id to open
 * it. It names no permission, so the filter keeps it for all staff and the list of tabs is never
 * empty.
 */
const trainingTab: ConsoleTab = {
  id: 'training',
  label: text('Training studio'),
  View: TrainingTab,
};

/**
 * The order counts twice: it is the order in the bar, and the first entry left after filtering is
 * shown when the chosen one is not allowed.
 */
const consoleTabs: readonly ConsoleTab[] = [
  { id: 'members', label: text('Members'), permission: 'members.view', View: MemberDirectory },
  { id: 'admins', label: text('Roles'), permission: 'admins.manage', View: RolesPanel },
  { id: 'ai', label: text('Osmire AI Pro'), permission: 'ai.configure', View: AiProAccessPanel },
  { id: 'audit', label: text('Audit log'), permission: 'audit.view', View: AuditLogPanel },
  trainingTab,
];

function Identity({ staff }: { staff: StaffRecord }) {
  const { username, role, permissions, availablePermissions } = staff;
  // An owner gets a sentence instead of a count, and no list of badges. An admin with 2
  // permissions out of 8 available reads "2 of 8 capabilities granted." and sees two badges.
  const isOwner = role === 'owner';
  return (
    <section className="set-card staff-identity">
      <span className="staff-mark" aria-hidden="true">
        {isOwner ? <OwnerIcon size={22} /> : <SecurityIcon size={22} />}
      </span>
      <div>
        <b className="account-name">
          <bdi dir="ltr">@{username}</bdi>
          <PlatformRoleBadge role={role} />
        </b>
        <small>
          {isOwner
            ? translate('Owners hold every capability.')
            : translate('{0} of {1} capabilities granted.', [
                permissions.length,
                availablePermissions.length,
              ])}
        </small>
        {!isOwner && permissions.length > 0 && (
          <ul className="staff-permissions">
            {permissions.map((permission) => (
              <li key={permission} className="badge badge-neutral">
                {describePermission(permission).label}
              </li>
            ))}
          </ul>
        )}
      </div>
    </section>
  );
}

/**
 * Built from spans, not from the section and div used above, since a button may hold nothing but
 * phrasing content.
 */
function TrainingCard({ onOpen }: { onOpen: () => void }) {
  return (
    <button type="button" className="set-card staff-identity" onClick={onOpen}>
      <span className="staff-mark" aria-hidden="true">
        <TrainingIcon size={22} />
      </span>
      <span className="account-text">
        <b>{translate('AI Training Studio')}</b>
        <small>
          {translate('Curate knowledge, approve datasets, and train your local model.')}
        </small>
      </span>
      <ForwardArrowIcon size={20} />
    </button>
  );
}

function Console({ staff }: { staff: StaffRecord }) {
  // A wish, not a promise: staff without members.view have no such tab.
  const [chosen, setChosen] = useState('members');
  const viewId = useId();
  // Filtering keeps the very objects of the list above, which the comparison with trainingTab
  // below depends on.
  const tabs = consoleTabs.filter(
    ({ permission }) => permission === undefined || staff.permissions.includes(permission),
  );
  // With ['audit.view'] alone the tabs are audit and training, 'members' is not found, and the
  // audit log is shown.
  const shown = tabs.find(({ id }) => id === chosen) ?? tabs[0];

  function openTraining() {
    // The view's element is keyed by tab, so another tab means another element under the same id.
    // Without flushSync the lookup below would run before React has rendered, find the old element
    // and lose the focus along with it.
    flushSync(() => setChosen(trainingTab.id));
    // The card that was pressed is gone, and with it the place of the keyboard.
    document.getElementById(viewId)?.focus();
  }

  return (
    <div className="admin-console">
      <Identity staff={staff} />
      {shown !== trainingTab && <TrainingCard onOpen={openTraining} />}
      {shown && tabs.length > 1 && (
        <TabBar
          label={translate('Administration')}
          tabs={tabs}
          selected={shown}
          onSelect={({ id }) => setChosen(id)}
          controls={viewId}
        />
      )}
      {shown && (
        // A tab begins anew whenever it is shown.
        <div key={shown.id} id={viewId} tabIndex={-1} className="admin-view outline-none">
          <shown.View staff={staff} />
        </div>
      )}
    </div>
  );
}

/** Where those who run the server find accounts, share out rights, and read what was done. */
export function AdminPanel() {
  useLanguage();
  const { data, error, isLoading, reload } = useAnswer('me', getAdminMe);
  if (data !== null) return <Console staff={data} />;
  // Neither data nor an error means that the first answer is still on its way.
  if (error === null) return <Spinner className="mx-auto my-8" size={24} />;
  // A 403 is the one failure read as "not staff". A 503 or a lost connection says nothing about
  // rights, so it leads to the notice with a retry.
  return (
    <SettingsSection title={translate('Administration')}>
      {isApiError(error) && error.status === 403 ? (
        <p>{translate('This area is only available to platform staff.')}</p>
      ) : (
        <NotLoaded isLoading={isLoading} onRetry={reload} />
      )}
    </SettingsSection>
  );
}
