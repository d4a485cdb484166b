import type { SecurityLevel } from '@/messaging/records';

export interface OutgoingRequest {
  level: SecurityLevel;
  /** The text, already wrapped as a private payload. */
  body: string;
  userId: number;
  peerUserId: number | null;
  peerPublicKey: string | null;
  peerPqPublicKey: string | null;
  /** Bound into the recipient's copy: the message's operation id. */
  historyBinding?: string | null;
}

export interface OutgoingEnvelope {
  content: string;
  encrypted: boolean;
  protocol?: 'OMR1';
  iv?: string;
  hmac?: string;
  pqEnvelope?: string;
  senderPublicKey?: string;
  peerPublicKey?: string;
  senderPqPublicKey?: string;
  peerPqPublicKey?: string;
  selfCopy?: string;
  recipientCopy?: string;
}

/** Title and detail are English; whoever shows them translates. */
export interface OutgoingFailure {
  title: string;
  detail: string;
  code: string;
}

export type OutgoingResult =
  { ok: true; envelope: OutgoingEnvelope } | ({ ok: false } & OutgoingFailure);

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const encryptOutgoingMessage: (request: OutgoingRequest) => Promise<OutgoingResult> =
  notBuilt;
