/*
 * Shows the user's avatar as a button that opens a menu to the other parts of the app. Contacts
 * and Direct Connect are handed to the parent, the entries with a path navigate through a shared
 * helper, and the last two switch Simple Mode or sign out. User and mode come from stores, so the
 * button and the labels follow their changes.
 */
import { useNavigate } from 'react-router';
import { useSignOut } from '@/account/sign-out/useSignOut';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { translate } from '@/i18n/translate';
import { leaveThen } from '@/page/backNavigation';
import { useAuthStore } from '@/session/authStore';
import { Avatar } from '@/ui/controls/Avatar';
import { runNavigation } from '@/ui/controls/MainNavDock';
import {
  BoardsIcon,
  ContactIcon,
  GlobeIcon,
  PetIcon,
  SettingsIcon,
  SignalIcon,
  SignOutIcon,
  SimpleModeIcon,
} from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';
import { switchSimpleMode } from '@/ui/simpleMode';

export interface AccountMenuProps {
  /**
   * These two are callbacks because the parent decides how to show them; the menu has no path for
   * either.
   */
  onOpenContacts: () => void;
  onOpenDirectConnect: () => void;
}

/** The way from the list to everything else. */
export function AccountMenu({ onOpenContacts, onOpenDirectConnect }: AccountMenuProps) {
  // May be missing, so the avatar reads it with care. An empty display name falls back to the
  // username.
  const user = useAuthStore((state) => state.user);
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const navigate = useNavigate();
  // The question is rendered next to the menu and not inside it, so it does not depend on the menu
  // being open.
  const { signOut, question } = useSignOut();
  // Returns a handler and does not navigate itself: go('/settings') runs while rendering, and the
  // navigation waits until the entry is selected.
  const go = (path: string) => () => runNavigation(() => navigate(path));
  return (
    <>
      <DropdownMenu
        align="start"
        trigger={({ ref, toggle, triggerProps }) => (
          <button
            {...triggerProps}
            ref={ref}
            type="button"
            aria-label={translate('Open account menu')}
            className="own-menu"
            onClick={toggle}
          >
            <Avatar src={user?.avatarUrl} name={user?.displayName || user?.username} size={36} />
            {isSimple && <span className="font-medium lg:hidden">{translate('Menu')}</span>}
          </button>
        )}
        items={[
          { label: translate('Contacts'), icon: <ContactIcon />, onSelect: onOpenContacts },
          {
            label: translate('Direct Connect'),
            icon: <SignalIcon />,
            onSelect: onOpenDirectConnect,
          },
          { label: translate('Explore'), icon: <GlobeIcon />, onSelect: go('/chat/explore') },
          { label: translate('Boards'), icon: <BoardsIcon />, onSelect: go('/chat/boards') },
          { label: translate('Zubi'), icon: <PetIcon />, onSelect: go('/chat/zubi') },
          { label: translate('Settings'), icon: <SettingsIcon />, onSelect: go('/settings') },
          {
            label: isSimple ? translate('Turn off Simple Mode') : translate('Turn on Simple Mode'),
            icon: <SimpleModeIcon />,
            onSelect: switchSimpleMode,
          },
          'separator',
          {
            label: translate('Sign out'),
            icon: <SignOutIcon />,
            danger: true,
            // Signing out is passed to leaveThen as a callback and not called directly, so
            // leaveThen decides when it begins. The void marks its promise as deliberately not
            // awaited.
            onSelect: () => leaveThen(() => void signOut()),
          },
        ]}
      />
      {question}
    </>
  );
}
