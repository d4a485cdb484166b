import { useConnectionStatusStore } from '@/messaging/store/connectionStatusStore';
import { usePresenceStore } from '@/messaging/store/presenceStore';

/** Whether somebody is online, undefined where nobody has said so. A device without a network cannot know. */
export function useIsOnline(userId: number): boolean | undefined {
  const isOffline = useConnectionStatusStore(({ status }) => status === 'offline');
  const isOnline = usePresenceStore(({ online }) => online[userId]);
  return isOffline ? false : isOnline;
}
