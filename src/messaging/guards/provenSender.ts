import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import type { GroupMember, GroupRoster } from '@/contract/groups';
import type { ChatMessage, MessageSender } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { foldText } from '@/lib/searchText';
import { membersOf } from '@/messaging/api/groups';
import { displayNameOf } from '@/ui/format';
import { isRoomRecording } from './placement';

const nobody: MessageSender = {
  username: '',
  displayName: '',
  avatarUrl: null,
  publicKey: null,
  platformRole: 'user',
};

/** Who is in a group, by the list of its members. */
interface People {
  byId: ReadonlyMap<number, GroupMember>;
  /** Every name that one of them goes by. */
  names: ReadonlySet<string>;
}

/** Without what nobody sees. */
const nameForm = (name: string | null) =>
  foldText(name ?? '')
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .replace(/\s+/g, ' ')
    .trim();

function readPeople(roster: GroupRoster): People {
  const members = membersOf(roster);
  const names = members.flatMap(({ username, display_name }) => [username, display_name]);
  return {
    byId: new Map(members.map((member) => [member.id, member])),
    names: new Set(names.map(nameForm).filter(Boolean)),
  };
}

const peopleByRoster = new WeakMap<GroupRoster, People>();

function peopleIn(roster: GroupRoster): People {
  const people = peopleByRoster.get(roster) ?? readPeople(roster);
  peopleByRoster.set(roster, people);
  return people;
}

/**
 * Keys prove the id of a sender and nothing else: by the name beside it, the server could put somebody's words into the
 * mouth of another member. Whoever has left keeps the name that came, if nobody in the group has it.
 */
function senderAmong({ byId, names }: People, { senderId, sender }: ChatMessage): MessageSender {
  const member = byId.get(senderId);
  if (member !== undefined) {
    const { username, display_name, avatar_url, platformRole } = member;
    const displayName = display_name || username;
    return { ...sender, username, displayName, avatarUrl: avatar_url, platformRole };
  }
  const { username, publicKey } = sender;
  const isTaken = (name: string | null) => names.has(nameForm(name));
  if (isTaken(username)) return { ...nobody, publicKey, displayName: translate('Unknown') };
  return isTaken(sender.displayName) ? { ...nobody, publicKey, username } : sender;
}

/** By message: rows are drawn anew for another object, and a list asks for thousands with each change. */
const shownMessages = new WeakMap<ChatMessage, { shown: ChatMessage; people: People | null }>();

function hasSender({ sender }: ChatMessage, other: MessageSender): boolean {
  return (
    displayNameOf(sender) === displayNameOf(other) &&
    sender.username === other.username &&
    sender.avatarUrl === other.avatarUrl &&
    sender.platformRole === other.platformRole
  );
}

function withSender(message: ChatMessage, sender: MessageSender, people: People | null) {
  // Nobody has the id 0.
  const senderId = people === null ? 0 : message.senderId;
  const same = [message, shownMessages.get(message)?.shown].find(
    (known) => known?.senderId === senderId && hasSender(known, sender),
  );
  const shown = same ?? { ...message, senderId, sender };
  shownMessages.set(message, { shown, people });
  return shown;
}

/** The message as people may see it: the recording of a room is nobody's words, whoever the server names. */
export function withProvenSender(
  message: ChatMessage,
  roster = queryClient.getQueryData(queryKeys.groupMembers(message.dialogId)),
): ChatMessage {
  if (isRoomRecording(message)) {
    return withSender(message, { ...nobody, displayName: translate('Room recording') }, null);
  }
  if (roster === undefined) return message;
  const people = peopleIn(roster);
  const known = shownMessages.get(message);
  if (known?.people === people) return known.shown;
  return withSender(message, senderAmong(people, message), people);
}
