/*
 * Lists the other members of a group with the state of their security codes, and opens the
 * comparison dialog for the one that is tapped. Members come from the group security query, while
 * the roster adds nothing but avatars. A hook works out each member's verification state
 * asynchronously and repeats this when the members change, when an epoch event arrives or when a
 * comparison ends. Until its first results are in, rows show a provisional state drawn from the
 * member's keys.
 */
import { useQuery } from '@tanstack/react-query';
import { useCallback, useEffect, useState } from 'react';
import type { GroupSecurityMember } from '@/contract/encryption';
import { groupSecurityQuery } from '@/crypto/securityQueries';
import {
  type MemberVerificationState,
  memberIdentity,
  memberVerificationState,
} from '@/crypto/verification/memberVerificationState';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { isPositiveId } from '@/lib/ids';
import { onPageEvent } from '@/lib/pageEvents';
import { membersOf } from '@/messaging/api/groups';
import { rosterQuery } from '@/messaging/api/queries';
import { nameOfPerson } from '@/messaging/dialogs/nameOfPerson';
import { useAuthStore } from '@/session/authStore';
import { classNames } from '@/ui/classNames';
import { Avatar } from '@/ui/controls/Avatar';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import {
  AlertIcon,
  ChevronEndIcon,
  PeopleIcon,
  ShieldAlertIcon,
  ShieldIcon,
  VerifiedIcon,
} from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { VerifyEncryptionModal } from './VerifyEncryptionModal';

interface CompareSecurityCodesModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
}

/**
 * The satisfies clause demands an entry for each verification state, so a state added to the type
 * without a row here fails to compile. Labels are only marked with text() at this point; MemberRow
 * translates them when it renders, so they follow the current language.
 */
const states = {
  verified: {
    label: text('Verified on this device'),
    tone: 'text-success',
    Icon: VerifiedIcon,
  },
  changed: {
    label: text('Code changed — compare again'),
    tone: 'text-warning',
    Icon: ShieldAlertIcon,
  },
  unverified: { label: text('Tap to compare codes'), tone: 'text-muted', Icon: ShieldIcon },
  'not-ready': {
    label: text('Encryption not ready yet'),
    tone: 'text-faint',
    Icon: ShieldIcon,
  },
} as const satisfies Record<MemberVerificationState, unknown>;

/**
 * Gives the verification state by member id, and a function that has them all read again. The map
 * is empty until the first round ends, so callers need a fallback for a missing id.
 */
function useMemberStates(
  myUserId: number | undefined,
  members: readonly GroupSecurityMember[] | undefined,
) {
  const [found, setFound] = useState<ReadonlyMap<number, MemberVerificationState>>(new Map());
  // The number itself means nothing; raising it changes a dependency and so starts the effect
  // again with the same members.
  const [round, setRound] = useState(0);
  const refresh = useCallback(() => setRound((before) => before + 1), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new round reads the same members again
  useEffect(() => {
    if (!myUserId || !members) return;
    let isCurrent = true;
    // The results are stored together once the last check has finished, so the list changes in one
    // step. During a later round the previous map stays visible.
    Promise.all(
      members.map(
        async (member) => [member.id, await memberVerificationState(myUserId, member)] as const,
      ),
    ).then((entries) => {
      if (isCurrent) setFound(new Map(entries));
    });
    // A slower earlier round must not overwrite a newer one: its cleanup lowers the flag, and its
    // entries are then dropped.
    return () => {
      isCurrent = false;
    };
  }, [myUserId, members, round]);

  // What onPageEvent returns serves as the effect's cleanup, which ends the subscription on
  // unmount.
  useEffect(() => onPageEvent('osmire:e2ee-epoch-changed', refresh), [refresh]);

  return { found, refresh };
}

export function CompareSecurityCodesModal({
  open,
  onClose,
  dialogId,
}: CompareSecurityCodesModalProps) {
  useLanguage();
  return (
    <Modal
      open={open}
      onClose={onClose}
      title={translate('Compare security codes')}
      description={translate(
        'Open a member and read the numbers aloud with them. Matching codes means nobody is in the middle.',
      )}
    >
      <MemberList dialogId={dialogId} />
    </Modal>
  );
}

function MemberList({ dialogId }: { dialogId: number }) {
  const myUserId = useAuthStore((state) => state.user?.id);
  // The selector leaves out the user's own entry. It is memoized because its result is a
  // dependency of the effect in useMemberStates, where a new array means checking all members
  // again.
  const security = useQuery({
    ...groupSecurityQuery(dialogId),
    enabled: isPositiveId(dialogId),
    select: useCallback(
      ({ members }: { members: GroupSecurityMember[] }) =>
        members.filter(({ id }) => id !== myUserId),
      [myUserId],
    ),
  });
  // The list does not wait for this query. While it is loading or after it has failed, the rows
  // simply have no avatar URL.
  const roster = useQuery({
    ...rosterQuery(dialogId),
    enabled: isPositiveId(dialogId),
    staleTime: 30_000,
  });
  const { found, refresh } = useMemberStates(myUserId, security.data);
  const [chosenId, setChosenId] = useState<number | null>(null);
  const people = roster.data && membersOf(roster.data);

  if (security.isLoading) {
    return (
      <div className="flex justify-center py-12">
        <Spinner size={28} />
      </div>
    );
  }
  if (!security.data) {
    return (
      <EmptyState
        icon={<AlertIcon />}
        title={translate('Security codes could not be loaded')}
        action={
          <Button
            variant="secondary"
            loading={security.isFetching}
            onClick={() => security.refetch()}
          >
            {translate('Try again')}
          </Button>
        }
      />
    );
  }
  const members = security.data;
  // Only the id is kept in state, and the member is looked up at each render. After a refetch the
  // open dialog therefore gets the member's current keys, and it closes if the member is no longer
  // listed.
  const chosen = members.find(({ id }) => id === chosenId);
  if (members.length === 0) {
    return (
      <EmptyState
        icon={<PeopleIcon />}
        title={translate('No one to compare with yet')}
        description={translate('Codes appear here once someone else is in this group.')}
      />
    );
  }
  // Before a member's check is done, the row falls back on the keys: with a complete identity it
  // reads 'unverified', without one 'not-ready'. The fallback never says 'verified' or 'changed'.
  return (
    <>
      <div className="card-list">
        {members.map((member) => (
          <MemberRow
            key={member.id}
            member={member}
            avatarUrl={people?.find(({ id }) => id === member.id)?.avatar_url}
            state={found.get(member.id) ?? (memberIdentity(member) ? 'unverified' : 'not-ready')}
            onOpen={() => setChosenId(member.id)}
          />
        ))}
      </div>
      <VerifyEncryptionModal
        open={chosen !== undefined}
        onClose={() => {
          setChosenId(null);
          // The dialog may have stored a confirmation, which the map does not learn of by itself,
          // so the states are read again.
          refresh();
        }}
        onReconnected={refresh}
        peerUserId={chosen?.id ?? 0}
        peerName={chosen ? nameOfPerson(chosen.id, chosen) : ''}
        peerIdentity={chosen ? memberIdentity(chosen) : null}
      />
    </>
  );
}

interface MemberRowProps {
  member: GroupSecurityMember;
  avatarUrl: string | null | undefined;
  state: MemberVerificationState;
  onOpen: () => void;
}

/**
 * A member who is 'not-ready' has no code to compare, so the row is disabled and loses its
 * chevron.
 */
function MemberRow({ member, avatarUrl, state, onOpen }: MemberRowProps) {
  const { label, tone, Icon } = states[state];
  const name = nameOfPerson(member.id, member);
  return (
    <button type="button" className="list-row" disabled={state === 'not-ready'} onClick={onOpen}>
      <Avatar src={avatarUrl} name={name} />
      <span className="min-w-0 grow text-start">
        <span className="block truncate font-medium">{name}</span>
        <span className={classNames('flex items-center gap-1.5 text-sm', tone)}>
          <Icon size={15} className="shrink-0" />
          {translate(label)}
        </span>
      </span>
      {state !== 'not-ready' && <ChevronEndIcon size={18} className="shrink-0 text-faint" />}
    </button>
  );
}
