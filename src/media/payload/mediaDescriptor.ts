import type { ChatMessage } from '@/contract/messages';
import {
  attachmentCaption,
  attachmentMetadata,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import type { DisplayResult, DisplayState } from '@/messaging/decrypt/displayResult';
import { isDirectProtocolMessage, isGroupProtocolMessage } from '@/messaging/decrypt/messageKeys';
import { nameForPeople } from '@/messaging/uploads/nameForPeople';
import { type MediaPayload, parseMediaPayload, readMediaPayload } from './mediaPayload';

/** What is known of a message's file without the file. */
export interface MessageMediaDescriptor {
  fileName: string | null;
  fileSize: number | null;
  mimeType: string | null;
  payload: MediaPayload | null;
  /** What its sender wrote under it. */
  caption: string;
  replyToMessageId: number | null;
  /**
   * `public`: from the fields beside the message. `loading`: being opened. `locked`: the keys are not here now.
   * `ready`: from inside the message. `error`: not to be opened, or not to be believed.
   */
  state: 'public' | 'loading' | 'locked' | 'ready' | 'error';
}

const unknown: Omit<MessageMediaDescriptor, 'state'> = {
  fileName: null,
  fileSize: null,
  mimeType: null,
  payload: null,
  caption: '',
  replyToMessageId: null,
};

function publicMediaDescriptor(message: ChatMessage): MessageMediaDescriptor {
  const { fileName, fileSize, replyTo, content, e2eeEncrypted, _captionPlain = '' } = message;
  return {
    fileName: nameForPeople(fileName),
    fileSize,
    mimeType: null,
    payload: parseMediaPayload(message),
    caption: (e2eeEncrypted ? '' : content) || _captionPlain,
    // Under an encrypted message the server could put any answer.
    replyToMessageId: e2eeEncrypted ? null : (replyTo?.id ?? null),
    state: 'public',
  };
}

/** Throws when the text is no key payload. */
function descriptorFromKeyPayload(message: ChatMessage, text: string): MessageMediaDescriptor {
  const keys = parseAttachmentKeyPayload(text);
  const caption = attachmentCaption(keys);
  const metadata = attachmentMetadata(keys);
  if (metadata === null) return { ...publicMediaDescriptor(message), caption };
  const { name, size, mime, media, replyToMessageId = null } = metadata;
  return {
    fileName: nameForPeople(name),
    fileSize: size,
    mimeType: mime,
    payload: media ? readMediaPayload(media) : null,
    caption,
    replyToMessageId,
    state: 'ready',
  };
}

const unreadStates: Partial<Record<DisplayState, MessageMediaDescriptor['state']>> = {
  decrypting: 'loading',
  failed: 'error',
};

/**
 * What a message says of its file; `read` is what its text was decrypted to. Of an encrypted one nothing is taken
 * from the fields beside it, which the server can write.
 */
export function describeMedia(message: ChatMessage, read: DisplayResult): MessageMediaDescriptor {
  const { e2eeEncrypted, id, _captionPlain = '' } = message;
  const isSealed = isDirectProtocolMessage(message) || isGroupProtocolMessage(message);
  if (!e2eeEncrypted || !isSealed) {
    // The server made up a plain message, or moved one here.
    const isForged = !e2eeEncrypted && read.state === 'failed';
    return isForged ? { ...unknown, state: 'error' } : publicMediaDescriptor(message);
  }
  if (read.state === 'ok') {
    try {
      return descriptorFromKeyPayload(message, read.text);
    } catch {
      return { ...unknown, state: 'error' };
    }
  }
  // An own file on its way is known here, before it is sealed.
  const own = id < 0 ? publicMediaDescriptor(message) : unknown;
  return { ...own, caption: _captionPlain, state: unreadStates[read.state] ?? 'locked' };
}
