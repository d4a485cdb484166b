/*
 * Finds the name and caption of an attachment for the advisor's memory. An unencrypted message
 * gives its own file name; an encrypted one is decrypted first, and both parts come from the
 * payload inside it.
 */
import type { ChatMessage, MessageType } from '@/contract/messages';
import {
  attachmentCaption,
  attachmentMetadata,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { readMessageForAdvisor } from '@/messaging/decrypt/advisorReader';
import { coverSpoilers } from '@/messaging/dialogs/previewWords';
import { nameForPeople } from '@/messaging/uploads/nameForPeople';
import type { ReadAttachment } from './conversationHistory';

const attachments: readonly MessageType[] = [
  'file',
  'image',
  'video',
  'audio',
  'voice',
  'video_message',
];

/** What a file is called and what was written under it; null when nobody can tell. Never fails. */
export async function readAttachmentForMemory(
  message: ChatMessage,
  userId: number,
  signal?: AbortSignal,
): Promise<ReadAttachment | null> {
  const { type, e2eeEncrypted, fileName } = message;
  if (!attachments.includes(type)) return null;
  if (!e2eeEncrypted) return fileName ? { fileName: nameForPeople(fileName), caption: '' } : null;
  try {
    // A cancelled read also ends in the catch below and gives null, so the caller has to check the
    // signal itself.
    const text = await readMessageForAdvisor(message, userId, signal);
    if (!text) return null;
    const payload = parseAttachmentKeyPayload(text);
    const descriptor = attachmentMetadata(payload);
    // Without a descriptor there is no name to give, so the caption is dropped with it.
    return (
      descriptor && {
        fileName: nameForPeople(descriptor.name),
        caption: coverSpoilers(attachmentCaption(payload)),
      }
    );
  } catch {
    return null;
  }
}
