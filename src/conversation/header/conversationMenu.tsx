/*
 * Builds the entries of a conversation's menu as plain data for a dropdown. Which entries appear
 * follows from the facts worked out beforehand and from a few details of the dialog. Most entries
 * pass a panel name to `open`; those that clear, delete or leave pass an end to `askToEnd`, so
 * nothing is ended from here directly. The entries that depend on a condition are built first and
 * then placed in one list, whose order is the order on the screen.
 */
import type { DialogDetail } from '@/contract/dialogs';
import type { ConversationEnd } from '@/conversation/actions/EndConversationDialog';
import { wordingOf } from '@/conversation/group-info/groupWording';
import { translate } from '@/i18n/translate';
import { mayDelete } from '@/messaging/dialogs/mayDelete';
import {
  EncryptedIcon,
  HistoryIcon,
  ImageIcon,
  InfoIcon,
  PaletteIcon,
  PeopleIcon,
  PersonIcon,
  SearchIcon,
  SecurityIcon,
  ShieldIcon,
  SignOutIcon,
  TagIcon,
  TrashIcon,
} from '@/ui/icons';
import type { MenuItem } from '@/ui/overlays/DropdownMenu';
import type { ConversationFacts } from './describeConversation';

/** What the menu of a conversation can open. */
export type ConversationPanel =
  | 'search'
  | 'profile'
  | 'verify'
  | 'privacy'
  | 'info'
  | 'codes'
  | 'members'
  | 'folders'
  | 'categories'
  | 'appearance'
  | 'media';

interface ConversationMenuContext {
  facts: ConversationFacts;
  /**
   * `userRole` is not read here by itself; it travels with the rest of the detail to `mayDelete`.
   */
  detail: Pick<DialogDetail, 'type' | 'canViewMembers' | 'userRole'>;
  /**
   * Changes only the words of two entries, search and media, and not in the saved conversation.
   */
  isSimple: boolean;
  open: (panel: ConversationPanel) => void;
  askToEnd: (end: ConversationEnd) => void;
}

/** Everything that can be done with a conversation, in the order in which people know it. */
export function conversationMenu(context: ConversationMenuContext): (MenuItem | 'separator')[] {
  const { facts, detail, isSimple, open, askToEnd } = context;
  const { isSaved, isDirect, isGroup, isWithPerson, canModerate } = facts;
  // Besides choosing words, this decides who sees the people when `canViewMembers` is absent: an
  // ordinary member does in a group but not in a channel, where only those who can moderate do.
  const isChannel = detail.type === 'channel';
  // The list does not say it, and an open menu gains no entries.
  const seesMembers = detail.canViewMembers ?? (!isChannel || canModerate);
  const withPerson: MenuItem[] = [
    {
      label: translate('View profile'),
      icon: <PersonIcon />,
      onSelect: () => open('profile'),
    },
    {
      label: translate('Verify encryption'),
      icon: <SecurityIcon />,
      onSelect: () => open('verify'),
    },
    {
      label: translate('Chat privacy'),
      icon: <EncryptedIcon />,
      onSelect: () => open('privacy'),
    },
  ];
  const categories: MenuItem = {
    label: translate('Chat categories'),
    icon: <TagIcon />,
    onSelect: () => open('categories'),
  };
  const info: MenuItem = {
    label: isChannel ? translate('Channel info') : translate('Group info'),
    icon: <InfoIcon />,
    onSelect: () => open('info'),
  };
  const codes: MenuItem = {
    label: translate('Compare security codes'),
    icon: <ShieldIcon />,
    onSelect: () => open('codes'),
  };
  const members: MenuItem = {
    label: isChannel ? translate('Subscribers') : translate('Members'),
    icon: <PeopleIcon />,
    onSelect: () => open('members'),
  };
  // Shares the last place with `leave`: `mayDelete` picks exactly one of the two.
  const remove: MenuItem = {
    label: isSaved ? translate('Delete Osmire Assistant') : translate('Delete conversation'),
    icon: <TrashIcon />,
    danger: true,
    onSelect: () => askToEnd('delete'),
  };
  // Built on each call, even when `remove` is the one shown, so `wordingOf` has to have an answer
  // for direct conversations as well.
  const leave: MenuItem = {
    label: translate(wordingOf(detail.type).leave),
    icon: <SignOutIcon />,
    danger: true,
    onSelect: () => askToEnd('leave'),
  };
  // False conditions spread an empty array, so they leave no holes. A group whose members are
  // visible gets search, info, codes, members, appearance, media, clear history, the separator and
  // the last entry. A channel goes without codes. The saved conversation is direct but not with a
  // person, so it has neither the person's entries nor those of a group.
  return [
    {
      label: isSimple && !isSaved ? translate('Find in chat') : translate('Search in conversation'),
      icon: <SearchIcon />,
      onSelect: () => open('search'),
    },
    ...(isWithPerson ? withPerson : []),
    ...(isDirect ? [] : [info]),
    ...(isGroup ? [codes] : []),
    ...(!isDirect && seesMembers ? [members] : []),
    ...(isWithPerson ? [categories] : []),
    {
      label: translate('Chat appearance'),
      icon: <PaletteIcon />,
      onSelect: () => open('appearance'),
    },
    {
      label: isSimple && !isSaved ? translate('Photos and files') : translate('Shared media'),
      icon: <ImageIcon />,
      onSelect: () => open('media'),
    },
    {
      label: translate('Clear history'),
      icon: <HistoryIcon />,
      onSelect: () => askToEnd('clear'),
    },
    'separator',
    mayDelete(detail) ? remove : leave,
  ];
}
