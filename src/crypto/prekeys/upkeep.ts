import type { AccountIdentity } from '../identity/keystore';

const notBuilt = (): never => {
  throw new Error('not built yet');
};

export const ensureSigningIdentity: (
  identity: AccountIdentity,
  allowRotation?: boolean,
) => Promise<AccountIdentity> = notBuilt;
export const replenishPrekeys: (identity: AccountIdentity) => Promise<void> = notBuilt;
export const publishCapabilities: (identity: AccountIdentity) => Promise<void> = notBuilt;
export const publishRatchetIdentityNow: (userId: number) => Promise<void> = notBuilt;
