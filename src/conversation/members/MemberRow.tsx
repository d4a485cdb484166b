/*
 * Draws one member of a group as a list row: avatar, name, role badge, joining time, mute mark and
 * a menu of actions. What the menu holds comes from two steps: actionsOn compares the viewer with
 * the member, and memberMenu turns the allowed actions into items. The row keeps no state of its
 * own.
 */
import { memo } from 'react';
import type { GroupMember, GroupRole } from '@/contract/groups';
import { formatRelativeTime } from '@/i18n/dates';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { Avatar } from '@/ui/controls/Avatar';
import { Badge, type BadgeProps } from '@/ui/controls/Badge';
import { IconButton } from '@/ui/controls/IconButton';
import {
  type IconComponent,
  MicOffIcon,
  MoreHorizontalIcon,
  OwnerIcon,
  ShieldIcon,
} from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { Handle, ResultText } from '@/ui/search/ResultRow';
import { memberMenu } from './memberMenu';
import { actionsOn } from './memberRights';

interface RoleMark {
  /**
   * Kept untranslated, since the table is built once at load; the row translates it on each
   * render.
   */
  label: string;
  tone: BadgeProps['tone'];
  Icon?: IconComponent;
}

/**
 * The Record type demands an entry for each role, so a new role does not compile until it has a
 * mark here.
 */
const roleMarks: Readonly<Record<GroupRole, RoleMark>> = {
  owner: { label: text('owner'), tone: 'accent', Icon: OwnerIcon },
  admin: { label: text('admin'), tone: 'success', Icon: ShieldIcon },
  member: { label: text('member'), tone: 'neutral' },
};

interface MemberRowProps {
  dialogId: number;
  member: GroupMember;
  /**
   * While undefined, the row shows neither “(you)” nor a menu, because actionsOn then allows
   * nothing.
   */
  me: GroupMember | undefined;
}

export const MemberRow = memo(({ dialogId, member, me }: MemberRowProps) => {
  // The result is not needed. The row is memoized and translate is a plain call, so with unchanged
  // props only a hook in here can make it render again.
  useLanguage();
  const { username, display_name, avatar_url, role, platformRole, joinedAt, muted } = member;
  const name = nameOfPerson(member.id, { displayName: display_name, username });
  const mark = roleMarks[role];
  // Empty when nothing is allowed, as for an admin who looks at the owner; the menu button is then
  // left out altogether.
  const items = memberMenu(dialogId, member, actionsOn(me, member));
  return (
    <li className="member-row">
      <Avatar src={avatar_url} name={name} size={42} isNamedBeside />
      <ResultText
        name={name}
        role={platformRole}
        mark={
          <>
            {member.id === me?.id && (
              <span className="shrink-0 text-muted text-sm">{translate('(you)')}</span>
            )}
            <Badge tone={mark.tone} className="member-role">
              {mark.Icon && <mark.Icon size={12} />}
              {translate(mark.label)}
            </Badge>
          </>
        }
      >
        <span className="result-detail">
          <Handle name={username} />
          {joinedAt && ' · '}
          {joinedAt && (
            <span className="member-joined">
              {translate('joined {0}', [formatRelativeTime(joinedAt)])}
            </span>
          )}
          {muted && ' · '}
          {muted && (
            <span className="member-muted">
              <MicOffIcon size={13} /> {translate('muted')}
            </span>
          )}
        </span>
      </ResultText>
      {items.length > 0 && (
        <DropdownMenu
          items={items}
          trigger={({ ref, toggle, triggerProps }) => (
            <IconButton
              {...triggerProps}
              ref={ref}
              label={translate('Member options')}
              aria-description={name}
              onClick={toggle}
            >
              <MoreHorizontalIcon />
            </IconButton>
          )}
        />
      )}
    </li>
  );
});
