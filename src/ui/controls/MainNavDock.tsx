/*
 * Draws the bar that switches between the main areas and marks the current one. The current tab
 * comes from `active` or, without it, from the path; the same value decides both the highlight and
 * what a press does. Easy mode changes the labels and also how a press on the open settings tab
 * behaves.
 */
import { useLocation, useNavigate } from 'react-router';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { classNames } from '@/ui/classNames';
import {
  BoardsIcon,
  type IconComponent,
  MessagesSquare,
  SearchIcon,
  SettingsIcon,
} from '@/ui/icons';

type DockTabId = 'chats' | 'explore' | 'boards' | 'settings';

interface DockTab {
  id: DockTabId;
  label: string;
  /**
   * Takes the place of `label` in easy mode; both go through `translate` when rendered.
   */
  simpleLabel: string;
  path: string;
  Icon: IconComponent;
}

const tabs: readonly DockTab[] = [
  {
    id: 'chats',
    label: text('Chats'),
    simpleLabel: 'Chats',
    path: '/chat',
    Icon: MessagesSquare,
  },
  {
    id: 'explore',
    label: text('Explore'),
    simpleLabel: text('Browse'),
    path: '/chat/explore',
    Icon: SearchIcon,
  },
  {
    id: 'boards',
    label: text('Boards'),
    simpleLabel: text('Tasks'),
    path: '/chat/boards',
    Icon: BoardsIcon,
  },
  {
    id: 'settings',
    label: text('Settings'),
    simpleLabel: 'Settings',
    path: '/settings',
    Icon: SettingsIcon,
  },
];

export interface MainNavDockProps {
  /** The current tab; without one the path decides. The pet's screen belongs to the chats. */
  active?: DockTabId | 'zubi';
  /** Texts that replace the built-in labels, shown as they are. */
  labels?: Partial<Record<DockTabId, string>>;
  className?: string;
  /** What a press on Explore does while Explore is open. */
  onExploreActive?: () => void;
}

/**
 * Matches by prefix, so pages below an area count as part of it: `/chat/boards/7` gives `boards`.
 * Chats must stay the last resort, because `/chat/42` fits no prefix, and neither does an
 * unrelated path.
 */
function dockTabForPath(path: string): DockTabId {
  if (path.startsWith('/chat/boards')) return 'boards';
  if (path.startsWith('/settings')) return 'settings';
  if (path.startsWith('/explore') || path.startsWith('/chat/explore')) return 'explore';
  return 'chats';
}

/** Every switch between the main areas goes through here. */
export function runNavigation(action: () => void): void {
  action();
}

export function MainNavDock({ active, labels, className, onExploreActive }: MainNavDockProps) {
  useLanguage();
  const isSimple = useEasyModeStore((state) => state.enabled);
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const current = active === 'zubi' ? 'chats' : (active ?? dockTabForPath(pathname));

  // A press on the current tab still navigates for chats and boards, which leads from
  // `/chat/boards/7` back to `/chat/boards`. Explore does so only without `onExploreActive`.
  function press({ id, path }: DockTab) {
    if (id === current) {
      if (id === 'explore' && onExploreActive) return onExploreActive();
      // Outside easy mode a press on the open settings tab does nothing. In easy mode it leads
      // from a page such as `/settings/privacy` back to `/settings`, and does nothing when already
      // there.
      if (id === 'settings' && !(isSimple && pathname !== path)) return;
    }
    runNavigation(() => navigate(path));
  }

  return (
    <nav aria-label={translate('Main areas')} className={classNames('dock', className)}>
      {tabs.map((tab) => (
        <button
          key={tab.id}
          type="button"
          className="dock-tab"
          aria-current={tab.id === current ? 'page' : undefined}
          onClick={() => press(tab)}
        >
          <tab.Icon size={20} strokeWidth={tab.id === current ? 2.4 : 1.8} />
          <span>{labels?.[tab.id] ?? translate(isSimple ? tab.simpleLabel : tab.label)}</span>
        </button>
      ))}
    </nav>
  );
}
