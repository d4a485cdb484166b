import type { ReactNode } from 'react';
import type { MemberSummary } from '@/contract/admin';
import { translate } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';

type Listed = Pick<MemberSummary, 'username' | 'displayName' | 'avatarUrl' | 'role' | 'lastIp'>;

export const nameOf = ({ displayName, username }: Pick<Listed, 'displayName' | 'username'>) =>
  displayName || username;

/** The user name with the last address, from left to right in every language. */
export function Handle({ username, ip }: { username: string; ip: string | null }) {
  return (
    <bdi dir="ltr">
      @{username} [{ip || <bdi>{translate('no IP')}</bdi>}]
    </bdi>
  );
}

interface AccountLineProps {
  account: Listed;
  /** Beside the name. */
  badge?: ReactNode;
  /** Goes on after the user name. */
  detail?: ReactNode;
}

/** Who it is: in the directory, among the admins, and where AI is granted. */
export function AccountLine({ account, badge, detail }: AccountLineProps) {
  const name = nameOf(account);
  return (
    <>
      <Avatar src={account.avatarUrl} name={name} size={42} aria-hidden="true" />
      <span className="account-text">
        <span className="account-name">
          <PersonName name={name} role={account.role} />
          <PlatformRoleBadge role={account.role} />
          {badge}
        </span>
        <small>
          <Handle username={account.username} ip={account.lastIp} />
          {detail && <span className="account-detail">{detail}</span>}
        </small>
      </span>
    </>
  );
}
