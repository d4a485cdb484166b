/*
 * Builds the bar above an open conversation: a back button, the name with a status line, calls,
 * rooms and the options menu. The status line shows a connection notice when there is one, and
 * otherwise who is typing, the active room or the presence, as `headerSubtitle` decides. The facts
 * about the conversation are worked out by the parent and determine which buttons appear. Panels
 * open through the `open` callback, while calls and rooms are started from here.
 */
import './header.css';
import { useEffect, useState } from 'react';
import { openLobby } from '@/calls/callScreens';
import { type CallType, useCallStore } from '@/calls/callStore';
import type { DialogDetail } from '@/contract/dialogs';
import type { RoomPresence } from '@/contract/rooms';
import { translate, useLanguage } from '@/i18n/translate';
import { useTypists } from '@/messaging/dialogs/useTypists';
import { usePresenceStore } from '@/messaging/store/presenceStore';
import { connectionNoticeTexts, useConnectionNotice } from '@/messaging/sync/connectionNotice';
import { useIsOnline } from '@/messaging/sync/useIsOnline';
import { Avatar } from '@/ui/controls/Avatar';
import { IconButton } from '@/ui/controls/IconButton';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { BackIcon, PhoneIcon, RoomIcon, VideoIcon } from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { ConversationOptions } from './ConversationOptions';
import { callPerson } from './callPerson';
import type { ConversationPanel } from './conversationMenu';
import type { ConversationFacts } from './describeConversation';
import { headerSubtitle } from './headerSubtitle';

interface ConversationHeaderProps {
  detail: DialogDetail;
  facts: ConversationFacts;
  room: RoomPresence | undefined;
  open: (panel: ConversationPanel) => void;
  leave: () => void;
}

/**
 * One second, the step in which the status line advances while a room is active.
 */
const TICK_MS = 1000;

/** The time, which moves on only while somebody needs it. */
function useNow(isNeeded: boolean): number {
  // `Date.now` is passed as a function, so React calls it for the first render only.
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isNeeded) return;
    // Catches up before the first tick. If the header mounted at 10:00 and a room starts at 10:05,
    // the state would otherwise stay at 10:00 for another second.
    setNow(Date.now());
    const timer = setInterval(() => setNow(Date.now()), TICK_MS);
    // Stops the timer when the room ends or the header goes away. Without it, each new room would
    // add another interval.
    return () => clearInterval(timer);
  }, [isNeeded]);
  return now;
}

function Title({ detail, facts, room, open }: Omit<ConversationHeaderProps, 'leave'>) {
  const { participant, isDirect, isWithPerson, title } = facts;
  // Takes the first entry alone, which is undefined when nobody is typing.
  const [typing] = useTypists(detail.dialogId);
  const connection = useConnectionNotice();
  // Keeps the header from rendering every second in conversations without an active room.
  const now = useNow(room?.active === true);
  // The hooks below have to run for groups too, so 0 stands in where there is no participant.
  const id = participant?.id ?? 0;
  const isOnline = useIsOnline(id) ?? false;
  // The store comes first, and the time delivered with the participant fills in while the store
  // has no entry for this id.
  const lastSeen = usePresenceStore((state) => state.lastSeen[id]) ?? participant?.lastSeenAt;
  // Undefined for groups, so that the subtitle has no single person's presence to show.
  const person = isDirect ? { isOnline, lastSeen: lastSeen ?? null } : undefined;
  const role = participant?.platformRole;
  const content = (
    <>
      <Avatar
        src={participant?.avatarUrl ?? detail.avatarUrl}
        name={title}
        size={42}
        showPresence={isWithPerson}
        online={isOnline}
        isNamedBeside
      />
      <span className="conversation-name">
        <span className="flex items-center gap-1">
          <PersonName name={title} role={role} />
          <PlatformRoleBadge role={role} size="sm" />
        </span>
        <small>
          {connection === null
            ? headerSubtitle({ typing, room, now, person, detail })
            : translate(connectionNoticeTexts[connection])}
        </small>
      </span>
    </>
  );
  // A direct conversation without a person behind it has no profile to open, so the same content
  // is shown without a button.
  if (isDirect && !isWithPerson) return <div className="conversation-who">{content}</div>;
  return (
    <button
      type="button"
      className="conversation-who"
      onClick={() => open(isDirect ? 'profile' : 'info')}
    >
      {content}
    </button>
  );
}

function CallMenu({ onCall }: { onCall: (type: CallType) => void }) {
  // Any status but idle disables the button and both entries. The entries need it as well, because
  // a call can begin while the menu is already open.
  const isBusy = useCallStore(({ status }) => status !== 'idle');
  return (
    <DropdownMenu
      items={[
        {
          label: translate('Voice call'),
          icon: <PhoneIcon />,
          disabled: isBusy,
          onSelect: () => onCall('audio'),
        },
        {
          label: translate('Video call'),
          icon: <VideoIcon />,
          disabled: isBusy,
          onSelect: () => onCall('video'),
        },
      ]}
      trigger={({ ref, toggle, triggerProps }) => (
        <IconButton
          {...triggerProps}
          ref={ref}
          label={translate('Call')}
          disabled={isBusy}
          onClick={toggle}
        >
          <PhoneIcon />
        </IconButton>
      )}
    />
  );
}

/** Names the open conversation, and leads to everything that belongs to it. */
export function ConversationHeader(props: ConversationHeaderProps) {
  const { detail, facts, open, leave } = props;
  const { dialogId } = detail;
  const { isGroup, title } = facts;
  // Without a result from `callPerson` the call menu is left out. Groups get the button for a room
  // instead.
  const call = callPerson(dialogId, facts);
  // Called for its subscription alone: the `translate` calls below are plain functions and need a
  // new render when the language changes.
  useLanguage();
  return (
    <header className="screen-bar conversation-bar">
      <IconButton label={translate('Back')} className="lg:hidden" onClick={leave}>
        <BackIcon />
      </IconButton>
      <Title {...props} />
      {call && <CallMenu onCall={call} />}
      {isGroup && (
        <IconButton
          label={translate('Start a room')}
          onClick={() => void openLobby(dialogId, title, 'group')}
        >
          <RoomIcon />
        </IconButton>
      )}
      <ConversationOptions detail={detail} facts={facts} open={open} leave={leave} />
    </header>
  );
}
