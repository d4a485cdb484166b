import type { MessageType } from '@/contract/messages';

/** Messages of these types are shown as media. */
export const mediaMessageTypes: ReadonlySet<MessageType> = new Set<MessageType>([
  'image',
  'video',
  'audio',
  'file',
  'voice',
  'video_message',
]);

/** How far a row is swiped until it is answered, in pixels. */
export const swipeReplyThreshold = 56;

/** Within this time, in milliseconds, a second tap makes a double tap. */
export const doubleTapWindow = 320;

/** The ids inside cards. */
export const uuidPattern = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;
