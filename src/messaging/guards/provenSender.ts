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
  const isTaken = (name: string | null) => names.has(nameForm(name));
  if (isTaken(sender.username)) return { ...nobody, displayName: translate('Unknown') };
  return isTaken(sender.displayName) ? { ...nobody, username: sender.username } : sender;
}

/** Rows are drawn anew for another object. */
const shownMessages = new WeakMap<ChatMessage, ChatMessage>();

function withSender(message: ChatMessage, sender: MessageSender, senderId = message.senderId) {
  const isShownBy = (known: ChatMessage | undefined): known is ChatMessage =>
    known !== undefined &&
    displayNameOf(known.sender) === displayNameOf(sender) &&
    known.sender.username === sender.username &&
    known.sender.avatarUrl === sender.avatarUrl &&
    known.sender.platformRole === sender.platformRole;
  if (senderId === message.senderId && isShownBy(message)) return message;
  const known = shownMessages.get(message);
  if (isShownBy(known)) return known;
  const { publicKey } = message.sender;
  const shown = { ...message, senderId, sender: { ...sender, publicKey } };
  shownMessages.set(message, shown);
  return shown;
}

/** The message as people may see it: the recording of a room is nobody's words, whoever the server names. */
export function withProvenSender(
  message: ChatMessage,
  roster = queryClient.getQueryData(queryKeys.groupMembers(message.dialogId)),
): ChatMessage {
  if (isRoomRecording(message)) {
    return withSender(message, { ...nobody, displayName: translate('Room recording') }, 0);
  }
  return roster ? withSender(message, senderAmong(peopleIn(roster), message)) : message;
}
