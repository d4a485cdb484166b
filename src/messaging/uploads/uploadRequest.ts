import type { MessageType } from '@/contract/messages';
import type { SendTarget } from '@/messaging/send/sealOutgoing';

/** All that was chosen for a file, without its bytes. */
export interface FileRequest extends SendTarget {
  fileName: string;
  mimeType: string;
  type: MessageType;
  caption?: string;
  /** What the screens need to draw the media: size, duration, spoiler. */
  meta?: Record<string, unknown>;
  replyToMessageId?: number;
}

/** What whoever sends a file hears of it, until it waits for a connection or for its turn. */
export interface UploadWatch {
  signal?: AbortSignal;
  onError?: (message: string) => void;
  /** How much of it is uploaded, from 0 to 1. */
  onProgress?: (fraction: number) => void;
}

export interface AttachmentUploadRequest extends FileRequest, UploadWatch {
  data: File | Blob;
  localPreviewUrl?: string;
  /** The way of the file before it. This one is stored at once, leaves after that, and is taken back where that fails. */
  after?: Promise<void>;
}

/** A file on its way, or one that could not be sent. */
export interface HeldFile extends FileRequest {
  /** Not in memory when an earlier page has stored it. */
  data?: Blob;
  localPreviewUrl?: string;
  isStored?: boolean;
}
