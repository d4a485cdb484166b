import type { RatchetState } from './ratchet';

export interface ArchivedSession {
  peerIdentityKey: string;
  establishedFromEk: string | null;
  state: RatchetState;
  archivedAt: number;
}

export interface SessionRecord {
  id: string;
  userId: number;
  peerUserId: number;
  peerIdentityKey: string;
  /** Empty for a session that was accepted from the peer's first message. */
  peerSigningKey: string;
  /** The peer's handshake key when this session was accepted; null when this side began it. */
  establishedFromEk: string | null;
  state: RatchetState;
  createdAt: number;
  updatedAt: number;
  /** Newest first. */
  archived?: ArchivedSession[];
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const loadSession: (
  userId: number,
  peerUserId: number,
) => Promise<SessionRecord | undefined> = notBuilt;
export const saveSession: (record: SessionRecord) => Promise<void> = notBuilt;
export const archiveSession: (
  newRecord: SessionRecord,
  replacedRecord: SessionRecord | undefined,
) => SessionRecord = notBuilt;
export const deleteAccountSessions: (userId: number) => Promise<void> = notBuilt;
export const protectLegacySessions: () => Promise<number> = notBuilt;
export const deleteSession: (userId: number, peerUserId: number) => Promise<void> = notBuilt;
