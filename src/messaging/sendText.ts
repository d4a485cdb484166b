import type { DialogType } from './records';

/** A conversation as the send pipelines need it. */
export interface SendTarget {
  dialogId: number;
  dialogType: DialogType;
  /** The other person of a direct conversation; the own account in Saved Messages. */
  peerUserId?: number | null;
  peerPublicKey?: string | null;
  peerPqPublicKey?: string | null;
}

/** In the language of the app. */
export interface SendFailure {
  title: string;
  detail: string;
  code: string;
}

export interface SendTextOptions {
  replyToMessageId?: number;
  /** Application data of the message, such as a card; a record travels as JSON text. */
  payload?: string | Record<string, unknown>;
  operationId?: string;
  onFailure?: (failure: SendFailure) => void;
}

export interface SendTextRequest extends SendTarget, SendTextOptions {
  text: string;
  forwardedFrom?: { id: number; senderUsername?: string | null };
}

/** True when the message is queued; a failure has been reported by then. */
export async function sendTextMessage(_request: SendTextRequest): Promise<boolean> {
  throw new Error('not built yet');
}

export type SendText = (text: string, options?: SendTextOptions) => Promise<boolean>;

/** `sendTextMessage` for one conversation; the same function while the conversation stays the same. */
export function useComposerSend(_target: SendTarget): SendText {
  throw new Error('not built yet');
}
