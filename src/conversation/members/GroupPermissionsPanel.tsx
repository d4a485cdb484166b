/*
 * Lets a manager change what ordinary members may do, how often they may write and who can join.
 * The controls draw the settings they are given and hold no values of their own. Each change goes
 * through `save`, which sends it and then waits for `onSaved`, by which the parent brings new
 * settings. One saving flag disables them all meanwhile, so two changes cannot overlap.
 */
import { useId, useState } from 'react';
import type { GroupPermission, GroupSettings, JoinPolicy } from '@/contract/groups';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { updateGroupSettings } from '@/messaging/api/groups';
import { changeJoinPolicy } from '@/messaging/dialogs/groupMembership';
import { Switch } from '@/ui/forms/Switch';
import { ClockIcon, type IconComponent, PersonPlusIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';

/**
 * The type demands a label for every known permission. The panel still falls back to the raw name,
 * should the server list one that is not here.
 */
const permissionLabels: Readonly<Record<GroupPermission, string>> = {
  sendMessages: text('Send messages'),
  sendMedia: text('Send photos and files'),
  addMembers: text('Add members'),
  pinMessages: text('Pin messages'),
  changeInfo: text('Change group info'),
};

/**
 * The value comes first because `ChoiceField` hands on the element at index 0 and draws the other.
 */
type Choice<Value> = readonly [value: Value, label: string];

/**
 * The numbers are seconds and are saved as they stand: the entry for 5 minutes sends 300.
 */
const slowModes: readonly Choice<GroupSettings['slowModeSeconds']>[] = [
  [0, text('Off')],
  [10, text('1 message per 10 seconds')],
  [30, text('1 message per 30 seconds')],
  [60, text('1 message per minute')],
  [300, text('1 message per 5 minutes')],
  [3600, text('1 message per hour')],
];

const joinPolicies: readonly Choice<JoinPolicy>[] = [
  ['open', text('Anyone with the link or @name')],
  ['approval', text('Ask an admin first')],
  ['closed', text('Nobody — invitation only')],
];

interface ChoiceFieldProps<Value> {
  Icon: IconComponent;
  label: string;
  value: Value;
  choices: readonly Choice<Value>[];
  disabled: boolean;
  onChoose: (value: Value) => void;
  note?: string;
}

/**
 * Values are limited to strings and numbers because they also serve as keys and as `value` of the
 * options.
 */
function ChoiceField<Value extends string | number>(props: ChoiceFieldProps<Value>) {
  const { Icon, label, value, choices, disabled, onChoose, note } = props;
  const id = useId();
  return (
    <section className="members-panel">
      <label htmlFor={id} className="members-title">
        <Icon size={16} /> {label}
      </label>
      <select
        id={id}
        className="field"
        value={value}
        disabled={disabled}
        onChange={({ target }) => {
          // The DOM would give the value back as a string, so the choice is looked up by its
          // position instead. Picking the fourth slow mode gives index 3 and thus the number 60,
          // not `'60'`. This needs the options to be drawn in the order of `choices`. With nothing
          // selected the index is -1, and no change is reported.
          const chosen = choices[target.selectedIndex];
          if (chosen) onChoose(chosen[0]);
        }}
      >
        {choices.map(([each, name]) => (
          <option key={each} value={each}>
            {translate(name)}
          </option>
        ))}
      </select>
      {note && <p className="text-muted text-sm">{note}</p>}
    </section>
  );
}

interface GroupPermissionsPanelProps {
  dialogId: number;
  /** As the server has them: a control shows a new value when that is saved. */
  settings: GroupSettings;
  /**
   * Awaited as part of saving, so the controls stay disabled until its promise settles.
   */
  onSaved: () => Promise<unknown>;
}

/** What holds for all members who are not admins. */
export function GroupPermissionsPanel(props: GroupPermissionsPanelProps) {
  const { dialogId, settings, onSaved } = props;
  const { availablePermissions, defaultPermissions, slowModeSeconds, joinPolicy } = settings;
  useLanguage();
  const [isSaving, setSaving] = useState(false);

  // `change` gets the id of the user from `attempt`; the join policy needs it, the other settings
  // ignore it. `onSaved` runs only after the change has succeeded, and inside the same attempt, so
  // its failure is reported in the same way.
  async function save(change: (userId: number) => Promise<unknown>) {
    setSaving(true);
    await attempt(text('Could not save settings'), async (userId) => {
      await change(userId);
      await onSaved();
    });
    setSaving(false);
  }

  // Each control sends only what it changes: switching off pinning sends `pinMessages: false` and
  // no other permission. A permission without a stored default is drawn as off.
  return (
    <>
      {availablePermissions.length > 0 && (
        <section className="members-panel">
          <h3 className="members-title">{translate('What members may do')}</h3>
          {availablePermissions.map((permission) => (
            <Switch
              key={permission}
              label={translate(permissionLabels[permission] ?? permission)}
              checked={defaultPermissions[permission] ?? false}
              disabled={isSaving}
              onChange={(isOn) =>
                save(() =>
                  updateGroupSettings(dialogId, { defaultPermissions: { [permission]: isOn } }),
                )
              }
            />
          ))}
          <p className="text-muted text-sm">
            {translate(
              'Admins and the owner always keep every capability. Individual members can be restricted further from the Members tab.',
            )}
          </p>
        </section>
      )}
      <ChoiceField
        Icon={ClockIcon}
        label={translate('Slow mode')}
        value={slowModeSeconds}
        choices={slowModes}
        disabled={isSaving}
        onChoose={(seconds) =>
          save(() => updateGroupSettings(dialogId, { slowModeSeconds: seconds }))
        }
        note={translate('Admins are exempt — slow mode paces the room, not the people running it.')}
      />
      <ChoiceField
        Icon={PersonPlusIcon}
        label={translate('Who can join')}
        value={joinPolicy}
        choices={joinPolicies}
        disabled={isSaving}
        onChoose={(policy) => save((userId) => changeJoinPolicy(userId, dialogId, policy))}
      />
    </>
  );
}
