import type { VaultSealedRecord } from './localVault';

/** What names one state of a message: an edit changes `content` and raises `revision` (absent: 1). */
export interface MessageWire {
  id: number;
  content: string;
  revision?: number;
}

export interface StoredPlaintextRow extends VaultSealedRecord {
  id: string;
  userId: number;
  dialogId: number;
  messageId: number;
  storedAt: number;
  /** Names the `content` that the text was sealed in. */
  wire: string;
  revision: number;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const readPlaintext: (
  userId: number,
  messageId: number,
  content: string,
  revision?: number,
) => Promise<string | undefined> = notBuilt;
export const readPlaintextBatch: (
  userId: number,
  messages: readonly MessageWire[],
) => Promise<Map<number, string>> = notBuilt;
export const writePlaintext: (
  userId: number,
  dialogId: number,
  messageId: number,
  text: string,
  content: string,
  revision?: number,
) => Promise<void> = notBuilt;
export const prepareStoredPlaintext: (
  userId: number,
  dialogId: number,
  messageId: number,
  text: string,
  content: string,
  revision?: number,
  storedAt?: number,
) => Promise<StoredPlaintextRow> = notBuilt;
export const deletePlaintexts: (userId: number, messageIds: readonly number[]) => Promise<void> =
  notBuilt;
export const clearDialogPlaintext: (userId: number, dialogId: number) => Promise<void> = notBuilt;
/** Runs once per page load; nothing needs to wait for it. */
export const protectLegacyPlaintextRows: () => Promise<number> = notBuilt;
