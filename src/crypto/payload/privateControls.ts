import type { PrivateControl } from './privatePayload';

export interface ControlContext {
  myId: number;
  dialogId: number;
  /** Who sent the decrypted message; never a value from its payload. */
  authenticatedSenderId: number;
}

export type ControlOutcome =
  { status: 'applied'; changed: boolean } | { status: 'rejected'; reason: string };

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const applyPrivateControl: (
  context: ControlContext,
  control: PrivateControl,
) => Promise<ControlOutcome> = notBuilt;
export const consumePrivateControl: (
  context: ControlContext,
  text: string,
) => Promise<{ consumed: false } | { consumed: true; outcome: ControlOutcome }> = notBuilt;
export const storeDeliveryToken: (myId: number, peerId: number, token: string) => Promise<void> =
  notBuilt;
