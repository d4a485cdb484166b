import { text } from '@/i18n/text';
import { botPath } from '@/messaging/bots/botInbox';
import { shareLink } from '@/ui/overlays/shareLink';

/** Passes on the way to a bot. */
export const shareBot = (name: string, handle: string): Promise<void> =>
  shareLink({
    title: name,
    url: `${location.origin}${botPath(handle)}`,
    copied: text('Bot link copied'),
    failed: text('Could not share this bot.'),
  });
