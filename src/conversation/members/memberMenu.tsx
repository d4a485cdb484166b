/*
 * Builds the menu for a member from the actions that the caller has found to be allowed, and
 * carries them out. Each choice runs inside attempt with its own failure text, and the success
 * messages follow only when it reports that the work was done. Rights are not checked here: the
 * list of allowed actions alone decides which items appear.
 */
import type { GroupMember, MemberRestrictions } from '@/contract/groups';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { updateMemberRestrictions } from '@/messaging/api/groups';
import { changeRole, removeMember } from '@/messaging/dialogs/groupMembership';
import {
  ImageIcon,
  MicIcon,
  MicOffIcon,
  PersonIcon,
  PersonMinusIcon,
  ShieldIcon,
} from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import type { MenuItem } from '@/ui/overlays/DropdownMenu';
import { toast } from '@/ui/overlays/toast';
import type { MemberAction } from './memberRights';

/**
 * The lengths offered for a mute, in seconds: 15 minutes are 15 × 60 = 900.
 */
const mutes: readonly [label: string, seconds: number][] = [
  [text('15 minutes'), 900],
  [text('1 hour'), 3600],
  [text('8 hours'), 28_800],
  [text('1 day'), 86_400],
  [text('1 week'), 604_800],
];

async function restrict(dialogId: number, { id, username }: GroupMember, to: MemberRestrictions) {
  const isDone = await attempt(text('Could not update restrictions'), async () => {
    // The dialog is reported as changed only after the update has gone through. Both calls sit in
    // one attempt, so a failure of either suppresses the message below.
    await updateMemberRestrictions(dialogId, id, to);
    await dialogChanged(dialogId);
  });
  // Tests for the key and not its value, because 0 is a valid length that lifts the mute. A change
  // of the media permission ends here without a message.
  if (!isDone || !('muteSeconds' in to)) return;
  const said = to.muteSeconds === 0 ? text('@{0} can speak again') : text('@{0} is muted');
  toast.success(translate(said, [username]));
}

export async function remove(dialogId: number, { id, username }: GroupMember): Promise<void> {
  const isDone = await attempt(text('Could not remove member'), (userId) =>
    removeMember(userId, dialogId, id),
  );
  if (isDone) toast.success(translate('Removed {0}', [username]));
}

/** What can be done with a member. */
export function memberMenu(
  dialogId: number,
  member: GroupMember,
  allowed: readonly MemberAction[],
): MenuItem[] {
  const { id, role, muted, permissions } = member;
  const items: MenuItem[] = [];
  if (allowed.includes('changeRole')) {
    // Anything but an admin would become one. The owner does not get here with the actions from
    // memberRights, which never allow changeRole on an owner.
    const next = role === 'admin' ? 'member' : 'admin';
    items.push({
      label: role === 'admin' ? translate('Demote to member') : translate('Promote to admin'),
      icon: role === 'admin' ? <PersonIcon /> : <ShieldIcon />,
      onSelect: () =>
        void attempt(text('Could not change role'), (userId) =>
          changeRole(userId, dialogId, id, next),
        ),
    });
  }
  if (allowed.includes('restrict')) {
    // Gives a handler for one length, so that lifting the mute and the five lengths share the same
    // path.
    const muteFor = (muteSeconds: number) => () => void restrict(dialogId, member, { muteSeconds });
    if (muted) {
      items.push({ label: translate('Unmute'), icon: <MicIcon />, onSelect: muteFor(0) });
    } else {
      for (const [label, seconds] of mutes) {
        items.push({
          label: translate('Mute for {0}', [translate(label)]),
          icon: <MicOffIcon />,
          onSelect: muteFor(seconds),
        });
      }
    }
    // Without known permissions there is no value to flip, so the item is left out.
    if (permissions) {
      // The value to be set, not the present one: with sendMedia now true this is false, and the
      // item reads “Block media”.
      const sendMedia = !permissions.sendMedia;
      items.push({
        label: sendMedia ? translate('Allow media') : translate('Block media'),
        icon: <ImageIcon />,
        onSelect: () => void restrict(dialogId, member, { permissions: { sendMedia } }),
      });
    }
  }
  if (allowed.includes('remove')) {
    items.push({
      label: translate('Remove'),
      icon: <PersonMinusIcon />,
      danger: true,
      onSelect: () => void remove(dialogId, member),
    });
  }
  return items;
}
