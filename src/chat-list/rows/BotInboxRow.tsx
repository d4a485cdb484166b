/*
 * Shows one bot conversation as a link with avatar, name, time, preview and unread count, and
 * beside it a menu for pinning and archiving. The row keeps no copy of the bot's data: a menu
 * choice goes to the server through change, and the invalidated inbox query then brings the new
 * state back as props. While that runs, the menu button is disabled, so changes to one row follow
 * one another.
 */
import { memo, useState } from 'react';
import { Link } from 'react-router';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import type { BotInboxEntry } from '@/contract/bots';
import { formatInboxTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { BotAvatar } from '@/messaging/bots/BotAvatar';
import { botPath } from '@/messaging/bots/botInbox';
import { changeBotPreferences } from '@/messaging/bots/botInboxApi';
import { botErrorText } from '@/messaging/bots/botTexts';
import { withoutThoughts } from '@/messaging/bots/cleanBotReply';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { currentSession } from '@/session/session';
import { Badge } from '@/ui/controls/Badge';
import { CountBadge } from '@/ui/controls/CountBadge';
import { ArchiveIcon, PinIcon, UnpinIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { toast } from '@/ui/overlays/toast';
import { RowMenuButton } from './RowMenuButton';
import './rows.css';

interface BotInboxRowProps {
  bot: BotInboxEntry;
  active: boolean;
  isTabStop?: boolean;
}

/**
 * The first case that fits wins: a paused bot says so even when it has messages, then comes the
 * last message, and an introduction stands in while nothing has been said.
 */
function previewOf({ enabled, lastMessage, appearance, description }: BotInboxEntry): string {
  if (!enabled) return translate('Bot paused');
  if (lastMessage !== null) {
    const { role, text } = lastMessage;
    // A bot's reply passes through withoutThoughts before it is shortened, so that the preview is
    // taken from what remains; the user's own words need no such step.
    return role === 'user'
      ? `${translate('You')}: ${previewWords(text)}`
      : previewWords(withoutThoughts(text));
  }
  // With || an empty intro also falls through to the description, and an empty description to the
  // fixed words; ?? would leave the line blank.
  return appearance?.intro || description || translate('Ready when you are');
}

/** A conversation with a bot in the list. */
export const BotInboxRow = memo(function BotInboxRow({
  bot,
  active,
  isTabStop = true,
}: BotInboxRowProps) {
  // The result is unused: the hook is called so that the row renders again on a change of
  // language, which memo would otherwise hold back while the props stay the same.
  useLanguage();
  const { handle, name, activityAt, pinnedAt, archived, unreadCount } = bot;
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const [isChanging, setChanging] = useState(false);

  async function change(preferences: { pinned?: boolean; archived?: boolean }) {
    const session = currentSession();
    // The session is read once, before the first await, so the inbox refreshed below belongs to
    // the account that made the change, even if another has signed in since.
    if (isChanging || session === null) return;
    setChanging(true);
    try {
      await changeBotPreferences(handle, preferences);
      // Awaiting the refetch keeps the menu disabled until a shown inbox has been read again;
      // otherwise the next choice could be worked out from the old pinnedAt or archived.
      await queryClient.invalidateQueries({ queryKey: queryKeys.botInbox(session.userId) });
    } catch (error) {
      // A request that fails because its session ended concerns nobody who is still here, so it
      // brings no toast.
      if (!session.ended.aborted) toast.error(botErrorText(error));
    } finally {
      setChanging(false);
    }
  }
  return (
    <div className="chat-row">
      <Link
        to={botPath(handle)}
        className="list-row"
        aria-current={active ? 'page' : undefined}
        tabIndex={isTabStop ? 0 : -1}
        draggable={false}
      >
        {/* As wide as the pictures of people, so that the names stand in line. */}
        <span className={isSimple ? '-m-[2px] grid' : 'grid p-px'}>
          <BotAvatar bot={bot} size={48} />
        </span>
        <span className="row-text">
          <span className="row-line">
            <bdi className="row-name">{name}</bdi>
            <Badge className="row-badge">{translate('Bot')}</Badge>
            {pinnedAt && (
              <PinIcon role="img" aria-label={translate('Pinned')} size={14} className="row-mark" />
            )}
            <time dateTime={activityAt}>{formatInboxTime(activityAt)}</time>
          </span>
          <span className="row-line">
            <bdi className="row-last">{isolateNumbers(previewOf(bot))}</bdi>
            <CountBadge
              count={unreadCount}
              role="img"
              aria-label={translate('{0} unread', [unreadCount])}
            />
          </span>
        </span>
      </Link>
      <RowMenuButton
        label={translate('Conversation options for {0}', [name])}
        disabled={isChanging}
        isReachable={isTabStop}
        items={[
          {
            label: pinnedAt ? translate('Unpin') : translate('Pin'),
            icon: pinnedAt ? <UnpinIcon /> : <PinIcon />,
            // The wanted state is sent, not a toggle: with pinnedAt null this asks for pinned
            // true, and repeating it would change nothing.
            onSelect: () => void change({ pinned: !pinnedAt }),
          },
          {
            label: archived ? translate('Unarchive') : translate('Archive'),
            icon: <ArchiveIcon />,
            onSelect: () => void change({ archived: !archived }),
          },
        ]}
      />
    </div>
  );
});
