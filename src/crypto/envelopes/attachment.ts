/*
 * Gives the types of an attachment's key payload and the signatures of the functions around it,
 * all of them bound to one function that throws when called.
 */
import type { Bytes } from '@/lib/bytes';

export class MediaPayloadError extends Error {
  override readonly name = 'MediaPayloadError';
}

export interface MediaDescriptor {
  mime: string;
  name: string;
  size: number;
  /** What the media screens need to show it before it is there; not checked here. */
  media?: Record<string, unknown>;
  replyToMessageId?: number;
}

interface AttachmentKey {
  k: string;
  iv: string;
  cap?: string;
}

/**
 * Check `v` before reading `meta`: only version 2 carries a descriptor, while `k`, `iv` and the
 * optional `cap` belong to both.
 */
export type AttachmentKeyPayload =
  ({ v: 1 } & AttachmentKey) | ({ v: 2; meta: MediaDescriptor } & AttachmentKey);

/**
 * Returning `never` lets it stand for every signature below. It throws at once, before there is a
 * promise to catch on.
 */
const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const encryptAttachment: (
  bytes: Bytes,
  caption?: string | null,
  descriptor?: MediaDescriptor | null,
) => Promise<{ ciphertext: Bytes; payload: string }> = notBuilt;
export const parseAttachmentKeyPayload: (text: string) => AttachmentKeyPayload = notBuilt;
export const decryptAttachment: (
  ciphertext: Bytes,
  payload: AttachmentKeyPayload,
) => Promise<Bytes> = notBuilt;
export const attachmentCaption: (payload: AttachmentKeyPayload) => string = notBuilt;
export const attachmentMetadata: (payload: AttachmentKeyPayload) => MediaDescriptor | null =
  notBuilt;
