import type { ChatMessage } from '@/contract/messages';
import {
  attachmentCaption,
  attachmentMetadata,
  parseAttachmentKeyPayload,
} from '@/crypto/envelopes/attachment';

export interface AttachmentDetails {
  caption: string;
  fileName: string | null;
  replyToMessageId: number | null;
  /** What the sender's app noted for drawing it. */
  media: Record<string, unknown>;
}

const unknownDetails: AttachmentDetails = {
  caption: '',
  fileName: null,
  replyToMessageId: null,
  media: {},
};

/**
 * What a message with a file says beside the file; `text` is its decrypted text. Of an encrypted one nothing is
 * taken from the fields beside it, which the server can write.
 */
export function attachmentDetails(message: ChatMessage, text: string): AttachmentDetails {
  const { type, e2eeEncrypted, content, fileName, _captionPlain = '' } = message;
  if (type === 'text') return unknownDetails;
  if (!e2eeEncrypted) {
    return { ...unknownDetails, caption: content || _captionPlain, fileName };
  }
  try {
    const payload = parseAttachmentKeyPayload(text);
    const { name = null, replyToMessageId = null, media = {} } = attachmentMetadata(payload) ?? {};
    return { caption: attachmentCaption(payload), fileName: name, replyToMessageId, media };
  } catch {
    // Not sealed yet, or not read yet.
    return { ...unknownDetails, caption: _captionPlain };
  }
}
