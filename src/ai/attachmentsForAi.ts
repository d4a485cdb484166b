import type { MessageType } from '@/contract/messages';

/** What AI reads in the place of a message that is no text. In English, whatever the language of the app. */
export const attachmentsForAi: Readonly<Partial<Record<MessageType, string>>> = {
  image: '[photo]',
  video: '[video]',
  audio: '[audio]',
  voice: '[voice message]',
  video_message: '[video message]',
  file: '[file]',
  call: '[call]',
};
