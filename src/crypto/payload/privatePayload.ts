/**
 * Describes what a private message holds once it is decrypted: a text or a control, told apart by
 * `type`, with controls told apart again by `kind`. Checking `type` first and `kind` second
 * narrows a payload to one shape.
 */
export interface PrivateTextPayload {
  body: string;
  replyToMessageId?: number;
  forwardedFrom?: { id: number; senderUsername: string | null };
  payload?: string;
}

export interface PrivateReactionControl {
  kind: 'reaction';
  targetMessageId: number;
  emoji: string;
  active: boolean;
  /**
   * In milliseconds. `storePrivateReaction` drops an event that is not later than the stored one.
   */
  at: number;
}

export interface DeliveryTokenControl {
  kind: 'delivery-token';
  token: string;
}

export type PrivateControl = PrivateReactionControl | DeliveryTokenControl;
export type PrivatePayload =
  ({ type: 'text' } & PrivateTextPayload) | ({ type: 'ctrl' } & PrivateControl);

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export class PrivateMessagePayloadError extends Error {
  override readonly name = 'PrivateMessagePayloadError';
}

/**
 * The optional fields also accept null, which those of `PrivateTextPayload` do not.
 */
export interface PrivateTextInput {
  body: string;
  replyToMessageId?: number | null;
  forwardedFrom?: { id: number; senderUsername?: string | null } | null;
  payload?: string | null;
}

export const encodePrivateTextPayload: (message: PrivateTextInput) => string = notBuilt;
export const encodePrivateControlPayload: (control: PrivateControl) => string = notBuilt;
export const decodePrivatePayload: (text: string) => PrivatePayload | null = notBuilt;
export const decodePrivateTextPayload: (text: string) => PrivateTextPayload | null = notBuilt;
