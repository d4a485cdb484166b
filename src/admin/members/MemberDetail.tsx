/*
 * Loads one account by its id and shows it as a card that takes the focus when it appears. The
 * answer feeds the plain display parts, while the roles of viewer and member decide which editing
 * parts stand beside the history. Changes reported by those parts reload this card and tell the
 * caller as well; a deletion is passed on without a reload here.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { Handle, nameOf } from '@/admin/AccountLine';
import { adminApi } from '@/admin/adminApi';
import { NotLoaded } from '@/admin/NotLoaded';
import { useAnswer } from '@/admin/useAnswer';
import { describeError } from '@/api/errors';
import type { MemberDetailRecord, MembershipEvent, StaffRecord } from '@/contract/admin';
import { formatDateTime, formatRelativeTime } from '@/i18n/dates';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { Spinner } from '@/ui/controls/Spinner';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { AccountControls } from './AccountControls';
import { BannedTag } from './BannedTag';
import { PermissionEditor } from './PermissionEditor';

/**
 * A term with its value. It has to stand inside a dl, where HTML allows a div around such a pair.
 */
function Figure({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}

/**
 * The head of the record. Names and the ban reason sit in bdi elements, so that right-to-left text
 * in them cannot reorder the words around it.
 */
function Who({ member }: { member: MemberDetailRecord['member'] }) {
  const { username, lastIp, joinedAt, lastSeenAt, bannedAt, banReason, bio } = member;
  // A null or empty reason gives an empty string, so no lone dot is left over; "spam" gives " ·
  // spam". It is shown only while bannedAt is set.
  const reason = banReason ? ` · ${banReason}` : '';
  return (
    <div className="record-who">
      <Avatar src={member.avatarUrl} name={nameOf(member)} size={64} aria-hidden="true" />
      <div>
        <b className="account-name">
          <bdi>{nameOf(member)}</bdi>
          <PlatformRoleBadge role={member.role} />
          {bannedAt !== null && <BannedTag />}
        </b>
        <small>
          <Handle username={username} ip={lastIp} />
          {' · '}
          {translate('Joined {0}', [formatRelativeTime(joinedAt)])}
          {' · '}
          {lastSeenAt === null
            ? translate('never seen')
            : translate('last seen {0}', [formatRelativeTime(lastSeenAt)])}
        </small>
        {bannedAt !== null && (
          <p className="text-danger text-sm">
            {translate('Banned {0}', [formatRelativeTime(bannedAt)])}
            <bdi>{reason}</bdi>
          </p>
        )}
        {bio && (
          <p dir="auto" className="whitespace-pre-line break-words">
            {bio}
          </p>
        )}
      </div>
    </div>
  );
}

/**
 * One line of the history. The kind of event is printed as it came, untranslated and left to
 * right. Inside this module the name hides the browser's global Event.
 */
function Event({ event }: { event: MembershipEvent }) {
  // A null dialogTitle falls back to the number, as in "Conversation #12"; a null actorUsername
  // leaves out the "by" part.
  const { dialogId, dialogTitle, actorUsername, createdAt } = event;
  return (
    <li>
      <span>
        <bdi dir="ltr" className="record-event">
          {event.event}
        </bdi>{' '}
        <bdi>{dialogTitle ?? translate('Conversation #{0}', [dialogId])}</bdi>
        {actorUsername !== null && <> · {translate('by @{0}', [actorUsername])}</>}
      </span>
      <time dateTime={createdAt} title={formatDateTime(createdAt)}>
        {formatRelativeTime(createdAt)}
      </time>
    </li>
  );
}

interface MemberDetailProps {
  memberId: number;
  /**
   * The viewer, not the account that is shown.
   */
  staff: StaffRecord;
  onClose: () => void;
  /**
   * Runs next to this card's own reload, so that the caller can refresh its copy of the account.
   */
  onChanged: () => void;
  /**
   * Takes the message to show. The card does not close itself: the caller has to unmount it.
   */
  onDeleted: (message: string) => void;
}

/** One account: what there is of it, what it may do, and what stops it. */
export function MemberDetail(props: MemberDetailProps) {
  const { memberId, staff, onClose, onChanged, onDeleted } = props;
  useLanguage();
  const card = useRef<HTMLDivElement>(null);
  const { data, error, isLoading, reload } = useAnswer(`${memberId}`, () =>
    adminApi.getMember(memberId),
  );
  // After a failed load the record is hidden, whatever data holds, and the title falls back to
  // "Member".
  const member = error === null ? data?.member : undefined;
  // True for an owner's account and for the viewer's own. Neither gets the permission editor or
  // the account controls, even when the viewer is an owner.
  const isStaffOnly = member?.role === 'owner' || member?.id === staff.id;
  // Adds admins to the barred accounts unless the viewer is an owner. When one admin opens
  // another, isStaffOnly is false but this is true; when an owner opens that same admin, both are
  // false.
  const isProtected = isStaffOnly || (member?.role === 'admin' && staff.role !== 'owner');
  // One of the two permissions is enough to show AccountControls, which is given staff as well and
  // so can tell which one is held.
  const mayControl = staff.permissions.some(
    (permission) => permission === 'members.moderate' || permission === 'members.delete',
  );

  // Runs once for each mounted card. The div can take the focus because of its tabIndex of -1, and
  // preventScroll leaves the scrolling to the next call alone.
  useEffect(() => {
    card.current?.focus({ preventScroll: true });
    card.current?.scrollIntoView();
  }, []);

  // The card and the list behind it hold separate copies of the account. Without onChanged, a row
  // could go on showing the state from before the change.
  function reloadAll() {
    reload();
    onChanged();
  }

  // The title and the way back are drawn in every state, so a card that is loading or has failed
  // can still be closed. Spinner, error and record exclude one another: the spinner needs both
  // data and error to be null, and the record needs error to be null.
  return (
    <div ref={card} tabIndex={-1} className="member-detail">
      <SettingsSection
        className="record"
        title={member ? translate('@{0}', [member.username]) : translate('Member')}
        description={translate('Account metadata and membership history')}
      >
        <Button variant="ghost" className="record-back" onClick={onClose}>
          {translate('← Back to directory')}
        </Button>
        {error !== null && (
          <>
            <p role="alert">{describeError(error)}</p>
            <NotLoaded isLoading={isLoading} onRetry={reload} />
          </>
        )}
        {data === null && error === null && <Spinner className="mx-auto" size={24} />}
        {member && data && (
          <>
            <Who member={member} />
            <dl className="record-figures">
              <Figure label={translate('Conversations')}>{formatNumber(member.dialogCount)}</Figure>
              <Figure label={translate('Messages')}>{formatNumber(member.messageCount)}</Figure>
              <Figure label={translate('Devices')}>{formatNumber(member.devices.length)}</Figure>
              <Figure label={translate('IP Address')}>
                <bdi dir="ltr">{member.lastIp || translate('None')}</bdi>
              </Figure>
            </dl>
            <div className="record-columns">
              {staff.role === 'owner' && !isStaffOnly && (
                <PermissionEditor
                  // What was switched is saved by then, or was meant for what is no more.
                  key={`${member.role} ${member.permissions}`}
                  member={member}
                  available={staff.availablePermissions}
                  onChanged={reloadAll}
                />
              )}
              <div className="record-side">
                {!isProtected && mayControl && (
                  <AccountControls
                    member={member}
                    staff={staff}
                    onChanged={reloadAll}
                    onDeleted={onDeleted}
                  />
                )}
                <section className="record-part">
                  <h3>{translate('Membership history')}</h3>
                  {data.membershipHistory.length === 0 && (
                    <p className="set-detail">
                      {translate('No group or channel activity recorded.')}
                    </p>
                  )}
                  <ul className="record-lines">
                    {data.membershipHistory.map((event) => (
                      <Event key={event.id} event={event} />
                    ))}
                  </ul>
                </section>
              </div>
            </div>
          </>
        )}
      </SettingsSection>
    </div>
  );
}
