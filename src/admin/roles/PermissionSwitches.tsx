/*
 * Draws a switch for each available permission and keeps no state. A switch follows held, so the
 * parent has to pass a new list before it shows a change.
 */
import type { AdminPermission } from '@/contract/admin';
import { translate } from '@/i18n/translate';
import { Switch } from '@/ui/forms/Switch';
import { describePermission } from './permissions';

interface PermissionSwitchesProps {
  available: readonly AdminPermission[];
  /**
   * An entry that is missing from available gets no switch.
   */
  held: readonly AdminPermission[];
  disabled: boolean;
  /** Whose they are, where several people's stand on one page. */
  owner?: string;
  /**
   * Gets the wanted new state, not the present one.
   */
  onSwitch: (permission: AdminPermission, isGranted: boolean) => void;
}

/**
 * With an owner given, the spoken label names the person, as equal labels would otherwise repeat
 * down the page.
 */
export function PermissionSwitches(props: PermissionSwitchesProps) {
  const { available, held, disabled, owner, onSwitch } = props;
  return (
    <div className="permission-switches">
      {available.map((permission) => {
        const { label, hint } = describePermission(permission);
        return (
          <Switch
            key={permission}
            label={label}
            description={hint}
            ariaLabel={owner === undefined ? label : translate('{0} for {1}', [label, owner])}
            checked={held.includes(permission)}
            disabled={disabled}
            onChange={(isGranted) => onSwitch(permission, isGranted)}
          />
        );
      })}
    </div>
  );
}
