/*
 * Declares what a conversation's encryption controls can do, each action resolving to a boolean.
 * The action type is derived from `encryptionBannerAction`, so it follows any change there.
 * Calling the hook currently throws.
 */
import type { encryptionBannerAction } from '../securityLevels';

export type EncryptionAction = ReturnType<typeof encryptionBannerAction>;

export interface EncryptionActions {
  busy: boolean;
  enable: () => Promise<boolean>;
  disable: () => Promise<boolean>;
  request: (peerName: string) => Promise<boolean>;
  accept: () => Promise<boolean>;
  dismissRequest: () => Promise<boolean>;
  perform: (
    action: EncryptionAction,
    openDetails: (action: EncryptionAction) => void,
  ) => Promise<boolean>;
}

export function useEncryptionActions(_dialogId: number): EncryptionActions {
  throw new Error('not built yet');
}
