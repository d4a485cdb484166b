export type TogetherKind = 'agreement' | 'memory' | 'conditional';

export type TogetherStatus =
  | 'pending'
  | 'approved'
  | 'removal_requested'
  | 'matched'
  | 'no_match'
  | 'released'
  | 'cancelled'
  | 'rejected'
  | 'deleted';

export const memoryCategoryIds = [
  'appointments',
  'decisions',
  'favorites',
  'promises',
  'links',
  'reminders',
] as const;
export type MemoryCategoryId = (typeof memoryCategoryIds)[number];

/** A JSON value for two people; plain only in old conversations without encryption. */
export type SealedTogetherPayload =
  | { encrypted: false; content: string }
  | {
      encrypted: true;
      content: string;
      iv: string;
      hmac: string;
      pqEnvelope: string;
      senderPublicKey: string;
      peerPublicKey: string;
      senderPqPublicKey: string;
      peerPqPublicKey: string;
    };

/** What has to happen before the recipient gets the key of a conditional message. */
export type UnlockRule =
  | { type: 'at'; at: string }
  /** The server adds the moment when it ends. */
  | { type: 'delay'; seconds: number; at?: string }
  /** The radius in metres. */
  | { type: 'location'; label: string; lat: number; lng: number; radius: number }
  | { type: 'board'; boardId: string; cardId: string; label: string }
  | { type: 'poll'; pollId: string }
  | { type: 'online' }
  | { type: 'manual' };

export interface AgreementOption {
  id: string;
  label: string;
  cost: number;
  at: string | null;
}

interface AnswerLimits {
  budget: number;
  /** Kilometres, as are the distances by option. */
  maxDistance: number;
  preferred: string[];
  excluded: string[];
  distances: Record<string, number>;
  /** Of the device, in minutes east of UTC. */
  offset: number;
}

/** The free hours as "HH:MM". */
export type AgreementAnswer = AnswerLimits & { from: string; to: string };

/** The free hours in minutes after midnight. */
export type StoredAgreementAnswer = AnswerLimits & { from: number; to: number };

/** What one member would have to change so that an option works. */
export interface PrivateHint {
  optionId: string;
  changes: { kind: 'budget' | 'distance' | 'time' | 'excluded'; value?: number }[];
}

export interface TogetherItem {
  id: string;
  kind: TogetherKind;
  status: TogetherStatus;
  dialogId: number;
  creatorId: number;
  createdAt: string;
  operationId: string;

  category?: MemoryCategoryId;
  sourceMessageId?: number | null;
  payload?: SealedTogetherPayload;
  approvals?: { userId: number; at: string }[];
  removals?: number[];

  title?: string;
  currency?: string;
  options?: AgreementOption[];
  /** Ids of the options that work for everyone. */
  matches?: string[];
  answeredCount?: number;
  memberCount?: number;
  myAnswer?: StoredAgreementAnswer;
  privateHints?: PrivateHint[];
  membershipChanged?: boolean;
  expiresAt?: string;

  recipientId?: number;
  rule?: UnlockRule;
  ciphertext?: string;
  iv?: string;
  /** For the recipient only once it is released. */
  wrappedKey?: SealedTogetherPayload;
}

interface NewItem {
  dialogId: number;
  /** The same id again gives the same item. */
  operationId: string;
}

export type CreateTogetherRequest =
  | (NewItem & {
      kind: 'memory';
      category: MemoryCategoryId;
      sourceMessageId: number | null;
      payload: SealedTogetherPayload;
    })
  | (NewItem & {
      kind: 'agreement';
      title: string;
      currency: string;
      options: AgreementOption[];
      /** With the creator. */
      memberIds: number[];
      expiresAt: string;
    })
  | (NewItem & {
      kind: 'conditional';
      rule: UnlockRule;
      ciphertext: string;
      iv: string;
      wrappedKey: SealedTogetherPayload;
    });

export interface TogetherPage {
  /** Newest first. */
  items: TogetherItem[];
  /** Leads to the next older page; absent on the last one. */
  nextBefore?: string;
}

export interface TogetherContext {
  members: { id: number; name: string; username: string }[];
  polls: { id: string; messageId: number; createdAt: string }[];
}

export interface MemoryResponse {
  action: 'approve' | 'reject' | 'remove';
}

/** Where the device is; the accuracy in metres. */
export interface ReportedPosition {
  lat: number;
  lng: number;
  accuracy: number;
}
