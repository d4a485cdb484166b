import type { DialogType, SecurityLevel } from '@/messaging/records';

export interface SecurityLevelInfo {
  short: string;
  title: string;
  description: string;
  tone: 'success' | 'neutral' | 'danger';
  /** Orders protection; a direct conversation below 3 shows a warning. */
  rank: number;
}

export interface EncryptionReadiness {
  myReady: boolean;
  peerReady: boolean;
  peerName: string;
}

export interface EncryptionBannerState extends EncryptionReadiness {
  canChange: boolean;
  level: SecurityLevel;
  /** A request that I have made is open. */
  requestPending: boolean;
}

export interface EncryptionBannerAction {
  kind: 'none' | 'details' | 'self-setup' | 'enable' | 'request';
  label: string;
  peerName?: string;
}

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const securityLevels = {} as Readonly<Record<SecurityLevel, SecurityLevelInfo>>;
export const securityLevelInfo: (level: SecurityLevel | null | undefined) => SecurityLevelInfo =
  notBuilt;
export const levelChangeNotice: (
  level: SecurityLevel,
  changedBy: { displayName: string } | null | undefined,
  byMe: boolean,
) => string = notBuilt;
export const encryptionOffExplanation: (readiness: EncryptionReadiness) => string = notBuilt;
export const encryptionBannerAction: (state: EncryptionBannerState) => EncryptionBannerAction =
  notBuilt;
export const cachedSecurityLevel: (dialogId: number) => SecurityLevel = notBuilt;
export const requireSendSecurityLevel: (
  dialogId: number,
  dialogKind: DialogType,
) => Promise<SecurityLevel> = notBuilt;
