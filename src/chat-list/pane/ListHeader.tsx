/*
 * Draws the bar above the chat list: account menu, title, a line of status and the ways to other
 * sections. Easy mode changes the wording, leaves out the Contacts button and shows the second
 * line only when there is a status. The Contacts button and the section tabs trade places at the
 * `lg` width, so no more than one of them is visible.
 */
import { memo } from 'react';
import { useNavigate } from 'react-router';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { useAmbientStatus } from '@/chat-list/unread-summary/useAmbientStatus';
import { text } from '@/i18n/text';
import { localDigits, translate, useLanguage } from '@/i18n/translate';
import { connectionNoticeTexts, useConnectionNotice } from '@/messaging/sync/connectionNotice';
import { IconButton } from '@/ui/controls/IconButton';
import { runNavigation } from '@/ui/controls/MainNavDock';
import { BoardsIcon, ChatIcon, ContactIcon, GlobeIcon } from '@/ui/icons';
import { AccountMenu, type AccountMenuProps } from './AccountMenu';
import type { Section } from './section';

/**
 * Titles for easy mode. A section without an entry, such as "chats", gets "Chats".
 */
const simpleTitles: Partial<Record<Section, string>> = {
  explore: text('Browse'),
  boards: text('Tasks'),
  settings: text('Settings'),
};
/**
 * Stands in the second line outside easy mode as long as there is no status to tell.
 */
const subtitles: Partial<Record<Section, string>> = {
  explore: text('Explore'),
  boards: text('Osmire Boards'),
  zubi: text('Osmire Pet'),
};

/**
 * For a section that has no tab here, such as "settings", no button is marked as the current page.
 */
const tabs = [
  { section: 'chats', path: '/chat', Icon: ChatIcon, label: text('Chats'), simple: text('Chats') },
  {
    section: 'explore',
    path: '/chat/explore',
    Icon: GlobeIcon,
    label: text('Explore'),
    simple: text('Browse'),
  },
  {
    section: 'boards',
    path: '/chat/boards',
    Icon: BoardsIcon,
    label: text('Boards'),
    simple: text('Tasks'),
  },
] as const;

/**
 * Takes the props of the account menu as its own: they are handed on whole, and the Contacts
 * button uses `onOpenContacts` from them too.
 */
interface ListHeaderProps extends AccountMenuProps {
  section: Section;
}

export const ListHeader = memo(function ListHeader({ section, ...menu }: ListHeaderProps) {
  // The result is not needed, only the subscription of the hook: `memo` skips renders while the
  // props are equal, and the texts are translated during a render.
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const ambient = useAmbientStatus();
  const connection = useConnectionNotice();
  // A connection notice takes precedence over the ambient status; `null` means there is none.
  const status = connection === null ? ambient : translate(connectionNoticeTexts[connection]);
  const navigate = useNavigate();
  return (
    <header className="screen-bar">
      <AccountMenu {...menu} />
      <div className="min-w-0 flex-1 ps-1">
        <h1 className="screen-title truncate">
          {isSimple ? translate(simpleTitles[section] ?? 'Chats') : translate('Osmire')}
          {!isSimple && <span className="edition">{localDigits('2.0')}</span>}
        </h1>
        {(!isSimple || status) && (
          <p className="truncate text-muted text-sm leading-tight">
            {status ? <bdi>{status}</bdi> : translate(subtitles[section] ?? 'Chats')}
          </p>
        )}
      </div>
      {!isSimple && (
        <IconButton
          label={translate('Contacts')}
          className="lg:hidden"
          onClick={menu.onOpenContacts}
        >
          <ContactIcon />
        </IconButton>
      )}
      <nav aria-label={translate('Sections')} className="hidden lg:flex">
        {tabs.map(({ section: tab, path, Icon, label, simple }) => (
          <IconButton
            key={tab}
            label={translate(isSimple ? simple : label)}
            active={tab === section}
            aria-current={tab === section ? 'page' : undefined}
            onClick={() => runNavigation(() => navigate(path))}
          >
            <Icon />
          </IconButton>
        ))}
      </nav>
    </header>
  );
});
