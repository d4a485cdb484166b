/*
 * Turns the position of this device into a text message and sends it through the caller's
 * `sendText`, with a notice on the screen while the position is awaited.
 */
import { formatLocationMessage } from '@/messaging/dialogs/locationMessage';
import type { SendText } from '@/messaging/send/sendText';
import { getCurrentPosition } from '@/page/getCurrentPosition';
import { currentSession } from '@/session/session';
import { toast, useToastStore } from '@/ui/overlays/toast';

/** Sends where this device is. */
export async function sendLocation(sendText: SendText, isLive: boolean): Promise<void> {
  // Taken before the wait: the position may come after this session has ended, and then nothing is
  // sent.
  const session = currentSession();
  const notice = toast.info('Getting your location…');
  try {
    const position = await getCurrentPosition().finally(() =>
      useToastStore.getState().dismiss(notice),
    );
    if (session === null || session.ended.aborted) return;
    await sendText(formatLocationMessage(position, isLive));
  } catch {
    if (session?.ended.aborted) return;
    toast.error('Location unavailable', 'Allow location access to share where you are.');
  }
}
