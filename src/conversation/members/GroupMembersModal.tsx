/*
 * Shows the members of a group or channel in a dialog, with tabs for permissions and history if
 * the reader is a manager. `Members` reads the roster, finds the reader in it, and derives from
 * that entry which tabs, forms and buttons are drawn. The typed text lives there as well, since it
 * drives both the search for new people and the filter of the roster. Leaving closes the dialog
 * first and then leads out of the conversation.
 */
import './members.css';
import { useQuery } from '@tanstack/react-query';
import { useDeferredValue, useId, useState } from 'react';
import { readFailure } from '@/api/readFailure';
import type { GroupMember } from '@/contract/groups';
import { wordingOf } from '@/conversation/group-info/groupWording';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { searchForName, typedUsername } from '@/lib/searchText';
import { dialogChanged } from '@/messaging/api/dialogChanged';
import { membersOf } from '@/messaging/api/groups';
import { dialogQuery, rosterQuery } from '@/messaging/api/queries';
import { knownContactNames } from '@/messaging/dialogs/contactNames';
import { leaveGroup } from '@/messaging/dialogs/ownDepartures';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { PeopleIcon, SignOutIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { AddMember } from './AddMember';
import { GroupMemberLog } from './GroupMemberLog';
import { GroupPermissionsPanel } from './GroupPermissionsPanel';
import { JoinRequests } from './JoinRequests';
import { MemberRow } from './MemberRow';
import { isManager, mayAddMembers } from './memberRights';
import { useUnsignedMembers } from './unsignedMembers';

/**
 * These two are constants because the selected tab is compared with them by identity. Their labels
 * are translated only when drawn.
 */
const permissionsTab: Tab = { id: 'permissions', label: text('Permissions') };
const historyTab: Tab = { id: 'history', label: text('History') };

interface GroupMembersModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  /** Leads out of the conversation, of which one is no member any more. */
  onLeft: () => void;
}

/** Whoever is looked for in a large group may be in it already. */
function whoMatches(members: readonly GroupMember[], typed: string): readonly GroupMember[] {
  // Contact name, display name and username are searched as one string. The line breaks keep the
  // end of one name from running into the beginning of the next, and a missing name counts as
  // empty.
  const isWanted = searchForName(typedUsername(typed));
  const contactNames = knownContactNames();
  return members.filter(({ id, username, display_name }) =>
    isWanted(`${contactNames[id] ?? ''}\n${display_name ?? ''}\n${username}`),
  );
}

interface RosterProps {
  dialogId: number;
  members: readonly GroupMember[];
  me: GroupMember | undefined;
}

/** As many as fill the tallest screen. */
const FIRST_ROWS = 30;

/**
 * The first drawing takes at most 30 rows, and React then draws the whole list at lower priority:
 * of 500 members, 30 appear first and 500 after that. When the filter changes, the former rows
 * stay until the new ones are ready.
 */
function Roster({ dialogId, members, me }: RosterProps) {
  // Hundreds at once would hold up the opening of the dialog.
  const drawn = useDeferredValue(members, members.slice(0, FIRST_ROWS));
  return (
    <ul>
      {drawn.map((member) => (
        <MemberRow key={member.id} dialogId={dialogId} member={member} me={me} />
      ))}
    </ul>
  );
}

function Members({ dialogId, onClose, onLeft }: Omit<GroupMembersModalProps, 'open'>) {
  const panelId = useId();
  const myId = useAuthStore(({ user }) => user?.id);
  const { data: detail } = useQuery(dialogQuery(dialogId));
  // The list of messages reads this same query and treats its answer as fresh for good. Zero makes
  // the dialog ask again when it opens, while a cached roster is already on view.
  const reading = useQuery({ ...rosterQuery(dialogId), staleTime: 0 });
  const { data: roster, isFetching, refetch } = reading;
  const error = readFailure(reading);
  const [tabId, setTabId] = useState('members');
  const [isLeaving, setLeaving] = useState(false);
  // Kept here and not in the form, which is unmounted on the other tabs: the text is still there
  // when one comes back.
  const [typed, setTyped] = useState('');

  const wording = wordingOf(detail?.type);
  const members = roster && membersOf(roster);
  // Undefined until the roster has arrived, and also for a reader who is not in it. The rights
  // below are asked with that value, and the button for leaving is then not drawn.
  const me = members?.find(({ id }) => id === myId);
  const matching = members ? whoMatches(members, typed) : [];
  const unsigned = useUnsignedMembers(dialogId, members, isManager(me));
  // The roster may be a bare list, which carries no settings. The permissions panel is drawn only
  // when there are some.
  const settings = roster && !Array.isArray(roster) ? roster.settings : undefined;
  // Built anew at every render, so the state holds the id of a tab and not the object. The
  // comparisons with `membersTab` further down hold because `tab` is looked up among the tabs of
  // the same render.
  const membersTab = { id: 'members', label: wording.members };
  const tabs = [membersTab, ...(isManager(me) ? [permissionsTab, historyTab] : [])];
  // Whoever is no admin any more is back among the members.
  const tab = tabs.find(({ id }) => id === tabId) ?? membersTab;

  // The button is released before the result is looked at, so after a failure the dialog stays
  // open and one can try again.
  async function leave() {
    setLeaving(true);
    const isDone = await attempt(text('Could not remove member'), (userId) =>
      leaveGroup(userId, dialogId),
    );
    setLeaving(false);
    if (!isDone) return;
    toast.success(wording.left);
    onClose();
    onLeft();
  }

  // A roster at hand is drawn even if a later reading fails. Without one, the spinner shows while
  // a request runs, also during a second try, and the error with its button only once nothing is
  // being fetched. The form gets the members without the unsigned ones, so the search can offer
  // those again; `includes` compares by identity, so `unsigned` has to hold the same objects as
  // `members`. An owner gets no button for leaving.
  return (
    <div className="members">
      <p className="members-heading">
        <PeopleIcon size={18} />
        <bdi className="truncate">{detail?.title}</bdi>
        {members && (
          <span className="shrink-0 text-muted">
            {translate(plural(members.length, wording.one, wording.count), [
              formatNumber(members.length),
            ])}
          </span>
        )}
      </p>
      {tabs.length > 1 && (
        <TabBar
          label={translate('Group')}
          tabs={tabs}
          selected={tab}
          onSelect={({ id }) => setTabId(id)}
          controls={panelId}
        />
      )}
      <div id={panelId} className="members-tab" role="tabpanel" aria-label={translate(tab.label)}>
        {tab === membersTab && (
          <>
            {isManager(me) && <JoinRequests dialogId={dialogId} unsigned={unsigned} />}
            {members && mayAddMembers(me) && (
              <AddMember
                dialogId={dialogId}
                members={members.filter((member) => !unsigned.includes(member))}
                matching={matching}
                typed={typed}
                onType={setTyped}
              />
            )}
            {members?.length === 0 && (
              <p className="py-10 text-center text-muted">{translate('No members yet.')}</p>
            )}
            {members && <Roster dialogId={dialogId} members={matching} me={me} />}
            {!members && (error === null || isFetching) && (
              <Spinner className="mx-auto my-10" size={26} />
            )}
            {!members && error !== null && !isFetching && (
              <EmptyState
                title={translate('Could not load members')}
                action={<Button onClick={() => refetch()}>{translate('Try again')}</Button>}
              />
            )}
            {me && me.role !== 'owner' && (
              <Button
                variant="secondary"
                fullWidth
                className="text-danger"
                leftIcon={<SignOutIcon />}
                loading={isLeaving}
                onClick={leave}
              >
                {translate(wording.leave)}
              </Button>
            )}
          </>
        )}
        {tab === permissionsTab && settings && (
          <GroupPermissionsPanel
            dialogId={dialogId}
            settings={settings}
            onSaved={() => dialogChanged(dialogId)}
          />
        )}
        {tab === historyTab && <GroupMemberLog dialogId={dialogId} />}
      </div>
    </div>
  );
}

/** Who is in a group or channel, and what its admins do with them. */
export function GroupMembersModal({ open, ...props }: GroupMembersModalProps) {
  useLanguage();
  // Waits for the dialog to be opened, so closed ones ask for nothing here. It is the same query
  // as in `Members`, and both share one cached answer. The title needs the type, which is
  // undefined until then.
  const { data: detail } = useQuery({ ...dialogQuery(props.dialogId), enabled: open });
  return (
    <Modal
      open={open}
      onClose={props.onClose}
      title={translate(wordingOf(detail?.type).members)}
      initialFocus="panel"
      keepsWords
    >
      <Members {...props} />
    </Modal>
  );
}
