import type { ConversationFacts } from '@/conversation/screen/describeConversation';
import { translate } from '@/i18n/translate';
import {
  EncryptedIcon,
  HistoryIcon,
  PersonIcon,
  SearchIcon,
  SecurityIcon,
  ShieldIcon,
  TrashIcon,
} from '@/ui/icons';
import type { MenuItem } from '@/ui/overlays/DropdownMenu';

/** What the menu of a conversation can open. */
export type ConversationPanel = 'search' | 'profile' | 'verify' | 'privacy' | 'codes';

export interface ConversationMenuContext {
  facts: ConversationFacts;
  isSimple: boolean;
  open: (panel: ConversationPanel) => void;
  clearHistory: () => void;
  deleteConversation: () => void;
}

/** Everything that can be done with a conversation, in the order in which people know it. */
export function conversationMenu(context: ConversationMenuContext): (MenuItem | 'separator')[] {
  const { facts, isSimple, open, clearHistory, deleteConversation } = context;
  const { isSaved, isGroup, isWithPerson } = facts;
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
  const inGroup: MenuItem = {
    label: translate('Compare security codes'),
    icon: <ShieldIcon />,
    onSelect: () => open('codes'),
  };
  return [
    {
      label: isSimple && !isSaved ? translate('Find in chat') : translate('Search in conversation'),
      icon: <SearchIcon />,
      onSelect: () => open('search'),
    },
    ...(isWithPerson ? withPerson : []),
    ...(isGroup ? [inGroup] : []),
    { label: translate('Clear history'), icon: <HistoryIcon />, onSelect: clearHistory },
    'separator',
    {
      label: isSaved ? translate('Delete Osmire Assistant') : translate('Delete conversation'),
      icon: <TrashIcon />,
      danger: true,
      onSelect: deleteConversation,
    },
  ];
}
