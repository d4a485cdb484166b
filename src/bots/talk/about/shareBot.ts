import { botPath } from '@/messaging/bots/botInbox';
import { toast } from '@/ui/overlays/toast';

/** Passes on the way to a bot: to another app, or by the clipboard. */
export async function shareBot(name: string, handle: string): Promise<void> {
  const url = `${location.origin}${botPath(handle)}`;
  try {
    if (navigator.share) {
      await navigator.share({ title: name, url });
    } else {
      await navigator.clipboard.writeText(url);
      toast.success('Bot link copied');
    }
  } catch (error) {
    const isDismissed = error instanceof DOMException && error.name === 'AbortError';
    if (!isDismissed) toast.error('Could not share this bot.');
  }
}
