import { text } from '@/i18n/text';
import { shareLink } from '@/ui/overlays/shareLink';

/** Opens the app with this person ready to be added, also for whoever has to create an account first. */
export const personalLink = (username: string) =>
  `${location.origin}/?add=${encodeURIComponent(username)}`;

export const sharePersonalLink = (username: string): Promise<void> =>
  shareLink({
    title: 'Osmire',
    url: personalLink(username),
    copied: text('Your link is copied. Send it to a friend.'),
    failed: text('Could not share your link.'),
  });
