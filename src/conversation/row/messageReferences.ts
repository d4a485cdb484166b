import type { ChatMessage, ForwardReference, ReplyReference } from '@/contract/messages';
import type { PrivateTextPayload } from '@/crypto/protocol/privatePayload';
import { withProvenSender } from '@/messaging/guards/provenSender';

/** What a message points at, beside its words. */
export interface MessageReferences {
  replyTo: ReplyReference | null;
  forwardedFrom: ForwardReference | null;
  /** Data of the app: what makes a card of the message. */
  payload: string | null;
}

interface PrivateParts {
  privatePayload: Pick<PrivateTextPayload, 'replyToMessageId' | 'forwardedFrom' | 'payload'> | null;
  /** What is answered, as the text or the file says. */
  repliedId: number | null;
}

/**
 * Of an encrypted message only what its sender has sealed counts: the server could write the fields beside it, and
 * put an answer under words that it never answered.
 */
export function messageReferences(
  message: ChatMessage,
  { privatePayload, repliedId: id }: PrivateParts,
  findMessage: (id: number) => ChatMessage | undefined,
): MessageReferences {
  if (!message.e2eeEncrypted && privatePayload === null) {
    const { replyTo, forwardedFrom, payload } = message;
    return { replyTo, forwardedFrom, payload };
  }
  const found = id === null ? undefined : findMessage(id);
  const replied = found && withProvenSender(found);
  return {
    replyTo:
      id === null
        ? null
        : {
            id,
            content: null,
            type: replied?.type ?? 'text',
            senderUsername: replied?.sender.username ?? null,
          },
    forwardedFrom: privatePayload?.forwardedFrom ?? null,
    payload: privatePayload?.payload ?? null,
  };
}
