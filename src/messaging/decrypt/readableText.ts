import type { ChatMessage } from '@/contract/messages';
import {
  attachmentCaption,
  attachmentMetadata,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { coverSpoilers } from '@/messaging/dialogs/previewWords';
import { asShown } from '@/messaging/store/asShown';
import { nameForPeople } from '@/messaging/uploads/nameForPeople';
import { displayResult } from './displayResult';
import { knownText } from './messageText';

interface AttachmentText {
  caption: string | null | undefined;
  fileName: string | null | undefined;
}

function sealedAttachmentText(text: string): AttachmentText | null {
  try {
    const payload = parseAttachmentKeyPayload(text);
    return { caption: attachmentCaption(payload), fileName: attachmentMetadata(payload)?.name };
  } catch {
    return null;
  }
}

function attachmentText(message: ChatMessage): AttachmentText {
  const { e2eeEncrypted, fileName, _captionPlain } = message;
  if (!e2eeEncrypted) return { caption: knownText(message) || _captionPlain, fileName };
  // Not sealed yet, or not read yet.
  const waiting = { caption: _captionPlain, fileName };
  return sealedAttachmentText(knownText(message) ?? '') ?? waiting;
}

const inLines = ({ caption, fileName }: AttachmentText) =>
  [caption, nameForPeople(fileName)].filter(Boolean).join('\n');

/**
 * What a person reads of a message: its text, or the caption and the file name of an attachment, on a line
 * each. Empty for control events and for what has not been decrypted yet; nothing is decrypted here.
 *
 * Copying, forwarding, search, reply bars and editing take this and never `_plaintext`, which also holds keys and other
 * data of the message.
 */
export function readableText(message: ChatMessage): string {
  if (message.isDeleted) return '';
  if (message.type === 'text') return displayResult(message, knownText(message) ?? '', 'ok').text;
  return inLines(attachmentText(message));
}

/** The same for AI: nothing that this person does not see themselves, unless they press a spoiler. */
export const readableForAi = (message: ChatMessage): string =>
  coverSpoilers(readableText(asShown(message)));

/** The same of a text that this device has stored, without its message. */
export function readableStoredText(text: string): string {
  const attachment = sealedAttachmentText(text);
  if (attachment !== null) return inLines(attachment);
  return displayResult({ e2eeEncrypted: true, type: 'text' }, text, 'ok').text;
}
