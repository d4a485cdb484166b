/*
 * Draws the bar above a bot conversation: the way back, the bot with its status, and a menu. It
 * keeps no state of its own; each choice goes to the parent as a panel to open or a preference to
 * change, except sharing, which is started here. Until the bot has loaded, its handle stands in
 * for the name, and the profile button and the menu are disabled while the way back still works.
 */
import '@/conversation/header/header.css';
import type { BotPanel } from '@/bots/talk/about/BotDialogs';
import { shareBot } from '@/bots/talk/about/shareBot';
import type { BotProfile } from '@/contract/bots';
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { Badge } from '@/ui/controls/Badge';
import { IconButton } from '@/ui/controls/IconButton';
import {
  ArchiveIcon,
  BackIcon,
  InfoIcon,
  MoreIcon,
  PinIcon,
  SecurityIcon,
  ShareIcon,
  TrashIcon,
  UnpinIcon,
} from '@/ui/icons';
import { DropdownMenu } from '@/ui/overlays/DropdownMenu';

interface BotHeaderProps {
  /**
   * Known from the address before the bot is, so there is a name to show from the start.
   */
  handle: string;
  bot: BotProfile | undefined;
  /**
   * Already translated by the parent, where `statusText` picks the wording.
   */
  status: string;
  isPinned: boolean;
  isArchived: boolean;
  /**
   * Both keys are optional, so a caller names just what it changes.
   */
  changePreferences: (change: { pinned?: boolean; archived?: boolean }) => void;
  /**
   * Takes no null: the header can open panels, while closing them is left to the dialogs.
   */
  open: (panel: BotPanel) => void;
  leave: () => void;
}

/** Names the bot, says what it is doing, and leads to all that can be done here. */
export function BotHeader(props: BotHeaderProps) {
  const { handle, bot, status, isPinned, isArchived, changePreferences, open, leave } = props;
  useLanguage();
  return (
    <header className="screen-bar conversation-bar">
      <IconButton label={translate('Back to chats')} onClick={leave}>
        <BackIcon />
      </IconButton>
      <div className="conversation-who relative">
        <BotAvatar bot={bot ?? { name: handle, appearance: null }} size={42} />
        <span className="conversation-name">
          <span className="flex items-center gap-2">
            <bdi>{bot?.name ?? handle}</bdi>
            <Badge>{translate('Bot')}</Badge>
          </span>
          <small>{status}</small>
        </span>
        {/* It covers name and status, which stay readable under it. */}
        <button
          type="button"
          className="absolute inset-0 rounded-md"
          aria-label={translate('View bot profile')}
          disabled={!bot}
          onClick={() => open('profile')}
        />
      </div>
      <DropdownMenu
        items={[
          {
            label: translate('View bot profile'),
            icon: <InfoIcon />,
            onSelect: () => open('profile'),
          },
          {
            label: translate('Share bot'),
            icon: <ShareIcon />,
            // The fallback to the handle satisfies the type, as the menu's trigger is disabled
            // without a bot. The result is not waited for.
            onSelect: () => void shareBot(bot?.name ?? handle, handle),
          },
          {
            label: isPinned ? translate('Unpin') : translate('Pin'),
            icon: isPinned ? <UnpinIcon /> : <PinIcon />,
            // Sends the opposite of what is shown: a pinned conversation offers 'Unpin' and sends
            // `pinned: false`. Label, icon and value read the same flag and so agree.
            onSelect: () => changePreferences({ pinned: !isPinned }),
          },
          {
            label: isArchived ? translate('Unarchive') : translate('Archive'),
            icon: <ArchiveIcon />,
            // Leaves `pinned` out, so archiving says nothing about the pin.
            onSelect: () => changePreferences({ archived: !isArchived }),
          },
          'separator',
          {
            label: translate('Review bot permissions'),
            icon: <SecurityIcon />,
            // The parent also opens this panel through the `openReview` it gives to `useSending`,
            // so the review can appear with or without a message on hold.
            onSelect: () => open('review'),
          },
          {
            label: translate('Clear bot conversation'),
            icon: <TrashIcon />,
            danger: true,
            // Clears nothing yet: it opens the dialog, whose `onClear` does the work.
            onSelect: () => open('clear'),
          },
        ]}
        trigger={({ ref, toggle, triggerProps }) => (
          <IconButton
            {...triggerProps}
            ref={ref}
            label={translate('Bot conversation options')}
            disabled={!bot}
            onClick={toggle}
          >
            <MoreIcon />
          </IconButton>
        )}
      />
    </header>
  );
}
