import type { SecurityLevel } from './dialogs.ts';
import type { GroupRole } from './groups.ts';

export interface E2eeStatus {
  hasPublicKey: boolean;
  hasPostQuantumKey: boolean;
  keyVersion: number;
  hasBackup: boolean;
  backupFormatVersion: number | null;
  backupCreatedAt: string | null;
}

export interface PublishedKeys {
  publicKey: string | null;
  pqPublicKey: string | null;
}

export interface RecoveryBackup {
  encryptedKey: string;
  salt: string;
  iv: string;
  formatVersion: number;
  generation: number;
  identityKeyVersion: number;
}

export interface E2eeDevice {
  deviceId: string;
  label: string;
  lastActiveAt: string;
  keyVersion: number;
}

export interface DeviceRegistration {
  deviceId: string;
  deviceLabel: string;
  publicKey: string;
  pqPublicKey: string;
}

/** The public half of a prekey, as it is uploaded and handed out. */
export interface SignedPrekey {
  keyId: number;
  publicKey: string;
  createdAt: number;
  signature: string;
}

export interface PrekeyUpload {
  /** Both or neither: the signed pair is replaced as one. */
  signedPreKey?: SignedPrekey;
  kemPreKey?: SignedPrekey;
  oneTimePreKeys: SignedPrekey[];
  kemOneTimePreKeys: SignedPrekey[];
  /** The published public keys whose whole pool this upload replaces. */
  replaceMismatchedPool?: { signedPreKey: string; kemPreKey: string };
}

export interface PublishedPrekey {
  keyId: number;
  publicKey: string;
}

export interface PrekeyStatus {
  identityKey: string | null;
  signingKey: string | null;
  hasSigningKey: boolean;
  hasSignedPrekey: boolean;
  hasKemPrekey: boolean;
  signedPreKey: PublishedPrekey | null;
  kemPreKey: PublishedPrekey | null;
  nextKeyId: number;
  available: { opk: number; kopk: number };
}

export interface PrekeyBundle {
  userId: number;
  identityKeyVersion?: number | null;
  identityKey: string;
  signingKey: string;
  kemIdentityKey: string;
  signedPreKey: SignedPrekey;
  kemPreKey: SignedPrekey;
  oneTimePreKey?: SignedPrekey | null;
  kemOneTimePreKey?: SignedPrekey | null;
}

interface Person {
  id: number;
  displayName: string;
}

export interface DialogSecurity {
  dialogId: number;
  level: SecurityLevel;
  canChange: boolean;
  me: { ready: boolean };
  peer?: { ready: boolean; displayName: string };
  changedBy?: Person;
  previousLevel?: SecurityLevel;
  weakened?: boolean;
  request?: { by: Person };
}

export interface GroupSecurityMember {
  id: number;
  role: GroupRole;
  username: string;
  displayName: string | null;
  keyVersion: number;
  identityKey: string | null;
  signingKey: string | null;
  pqPublicKey: string | null;
  ratchetReady: boolean;
}

export interface GroupSecurity {
  level: SecurityLevel;
  isPublic: boolean;
  joinPolicy: string;
  membershipChangedAt?: string;
  members: GroupSecurityMember[];
}

export interface SenderKeyUpload {
  distributionId: string;
  entries: { recipientId: number; ciphertext: string; historyCiphertext?: string }[];
}

export interface SenderKeyDistributionRow {
  id: number;
  dialogId: number;
  senderId: number;
  distributionId: string;
  ciphertext: string;
  historyCiphertext?: string;
}

export interface SenderKeyQuery {
  includeCollected?: boolean;
  distributionId?: string;
  afterId?: number;
}

/** A member who lacks this account's sender key of a group. */
export interface SenderKeyRequest {
  dialogId: number;
  recipientId: number;
  distributionId: string;
}

export interface PublishedCapabilities {
  /** The JSON text of the statement. */
  statement: string;
  signature: string;
}

export interface KeyPublication {
  publicKey: string;
  pqPublicKey: string;
  /** Whether the keys may replace others that the account has. */
  allowRotation: boolean;
  signingKey?: string;
  acknowledgeRotationCap?: true;
  acknowledgeRecentRotation?: true;
}

export interface SigningKeyPublication {
  signingKey: string;
  allowRotation: boolean;
}

export interface SenderKeyResend {
  senderId: number;
  distributionId: string;
}

/** An entry of the history as it travels: `state` is the Base64 of the signed bytes. */
export interface GroupStateEntry {
  state: string;
  signature: string;
}

/** A user's latest entry, with the proof that it stands in the log. */
export interface DirectoryAnswer {
  leafData: string;
  leafIndex: number;
  treeSize: number;
  /** From the leaf upwards. */
  proof: string[];
  rootHash: string;
}
