/*
 * Turns a file into what its upload and its message need: a form, a payload and the fields for its
 * row. prepareAttachment asks which protocol the conversation requires, and null leads to the
 * plain way. Otherwise the file is encrypted first, and the key payload from that step is then
 * sealed as the body of the message. The size is not checked on this path, so callers run
 * requireSendableSize beforehand.
 */
import type { ChatMessage, SendMessagePayload } from '@/contract/messages';
import { MediaPayloadError, maxAttachmentBytes } from '@/crypto/protocol/envelopes/attachment';
import { text } from '@/i18n/text';
import { requireProtection } from '@/messaging/guards/downgrade';
import { sealOutgoing } from '@/messaging/send/sealOutgoing';
import { sealFile } from './sealFile';
import { normalizeMimeType } from './uploadRegistry';
import type { FileRequest } from './uploadRequest';

interface FileToSend extends FileRequest {
  data: Blob;
}

const wording = {
  offline: text('No file was uploaded. Reconnect and try again.'),
  keysLocked: text('Unlock your keys in Settings → Security to send media.'),
  groupFailed: text('The current group sender key could not be prepared.'),
};

/**
 * Empty meta counts as none: {} gives undefined, while { width: 5 } is passed on as it is.
 */
export const renderData = ({ meta }: FileRequest) =>
  meta !== undefined && Object.keys(meta).length > 0 ? meta : undefined;

/** A message that only lacks its file on the server. */
interface PreparedMessage {
  form: FormData;
  payload: Pick<SendMessagePayload, 'content'> & Partial<SendMessagePayload>;
  row: Partial<ChatMessage>;
  /**
   * Left out for a plain message, which nothing has sealed.
   */
  sealedBy?: string;
  skippedMembers: number;
}

/** The server gets nothing but encrypted bytes: name, type and caption travel inside the message. */
async function preparePrivate(
  protocol: 'OMR1' | 'OGS1',
  userId: number,
  request: FileToSend,
  operationId: string,
  signal: AbortSignal,
): Promise<PreparedMessage> {
  const { data, caption, mimeType, fileName, replyToMessageId } = request;
  const descriptor = {
    mime: normalizeMimeType(mimeType),
    name: fileName,
    size: data.size,
    media: renderData(request),
    replyToMessageId,
  };
  const { file, keyPayload } = await sealFile({ data, caption, descriptor }, signal);
  const { payload, row, sealedBy, skippedMembers } = await sealOutgoing(
    protocol,
    userId,
    request,
    keyPayload,
    operationId,
    wording,
    { isQueued: true },
  );
  const form = new FormData();
  // A random name, as the real one is already in the descriptor and must not show in the form.
  form.append('file', file, `${crypto.randomUUID()}.bin`);
  // The type of the encrypted blob, application/octet-stream, and not that of the original.
  form.append('originalType', file.type);
  // The sender's own row keeps the readable body; the payload carries only the sealed one.
  return { form, payload, row: { ...row, _plaintext: keyPayload }, sealedBy, skippedMembers };
}

function preparePlain(request: FileToSend): PreparedMessage {
  const { data, fileName, caption: content = '', replyToMessageId } = request;
  const media = renderData(request);
  const form = new FormData();
  form.append('file', data, fileName);
  // Without media the payload field stays undefined instead of becoming a JSON text.
  return {
    form,
    payload: { content, payload: media && JSON.stringify(media), replyToMessageId },
    row: { content },
    skippedMembers: 0,
  };
}

/** Before the file is read: a film of some gigabytes would take the whole page with it. */
export function requireSendableSize({ size }: Blob): void {
  // The limit itself still passes; one byte more throws.
  if (size <= maxAttachmentBytes) return;
  throw new MediaPayloadError(text('This file is larger than 200 MB. Choose a smaller one.'));
}

/** Encrypts a file for those who may read the conversation now, which only channels do without. */
export async function prepareAttachment(
  userId: number,
  request: FileToSend,
  operationId: string,
  signal: AbortSignal,
): Promise<PreparedMessage> {
  const protocol = await requireProtection(userId, request, wording);
  return protocol === null
    ? preparePlain(request)
    : preparePrivate(protocol, userId, request, operationId, signal);
}
