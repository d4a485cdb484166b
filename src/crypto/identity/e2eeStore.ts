import { create } from 'zustand';
import {
  normalizePublicKeyText,
  type PublicIdentity,
  readPublicIdentity,
} from '@/crypto/protocol/publicIdentity';
import { whenAccountLeaves } from '@/session/accounts';
import { useAuthStore } from '@/session/authStore';

/** Under which keys the caches of this device were filled. */
export type Epoch = Pick<PublicIdentity, 'p256' | 'mlKem'>;

type KeyStatus = 'loading' | 'disabled' | 'unlocked' | 'locked' | 'absent' | 'error';

interface KeyState {
  status: KeyStatus;
  privateKey: CryptoKey | null;
  /** Own private keys by `normalizePublicKeyText` of their public key. */
  privateKeysByPublicKey: ReadonlyMap<string, CryptoKey>;
  publicKeyB64: string | null;
  pqPublicKeyB64: string | null;
  pqSecretKeyB64: string | null;
  signingPublicKeyB64: string | null;
  /** Until the keys are open, what this device has read already may be shown if it was made for these. */
  lastEpoch: Epoch | null;
  keyVersion: number;
  canRestore: boolean;
  /** A new recovery key in its display form, waiting to be shown. */
  pendingRecovery: string | null;
  /** The server insists on another signing key, so that nobody can start a session with this device. */
  signingKeyConflict: boolean;
  signingKeyNeedsReauth: boolean;
  /** The recovery key that the person keeps opens nothing until the password is confirmed. */
  backupNeedsReauth: boolean;
  error: string | null;
}

interface KeyActions {
  setLoading(): void;
  setDisabled(): void;
  setUnlocked(
    privateKey: CryptoKey,
    publicKeyB64: string,
    keyVersion: number,
    pqPublicKeyB64: string | null,
    pqSecretKeyB64: string | null,
    signingPublicKeyB64?: string | null,
  ): void;
  setSigningPublicKey(key: string | null): void;
  setLocked(publicKeyB64: string | null, canRestore: boolean): void;
  setAbsent(): void;
  setError(message: string): void;
  setPendingRecovery(display: string | null): void;
  setSigningKeyConflict(conflict: boolean): void;
  setSigningKeyNeedsReauth(needed: boolean): void;
  setBackupNeedsReauth(needed: boolean): void;
  clear(): void;
}

export const noKeys = {
  privateKey: null,
  privateKeysByPublicKey: new Map<string, CryptoKey>(),
  publicKeyB64: null,
  pqPublicKeyB64: null,
  pqSecretKeyB64: null,
  signingPublicKeyB64: null,
  lastEpoch: null,
} satisfies Partial<KeyState>;

const initialState: KeyState = {
  ...noKeys,
  status: 'loading',
  keyVersion: 0,
  canRestore: false,
  pendingRecovery: null,
  signingKeyConflict: false,
  signingKeyNeedsReauth: false,
  backupNeedsReauth: false,
  error: null,
};

export const useE2eeStore = create<KeyState & KeyActions>()((set) => ({
  ...initialState,
  setLoading: () => set({ status: 'loading', error: null }),
  setDisabled: () => set({ ...initialState, status: 'disabled' }),
  setUnlocked: (
    privateKey,
    publicKeyB64,
    keyVersion,
    pqPublicKeyB64,
    pqSecretKeyB64,
    signingPublicKeyB64,
  ) =>
    set((state) => ({
      status: 'unlocked',
      privateKey,
      privateKeysByPublicKey: new Map([[normalizePublicKeyText(publicKeyB64), privateKey]]),
      publicKeyB64,
      pqPublicKeyB64,
      pqSecretKeyB64,
      signingPublicKeyB64: signingPublicKeyB64 ?? state.signingPublicKeyB64,
      keyVersion,
      error: null,
    })),
  setSigningPublicKey: (signingPublicKeyB64) => set({ signingPublicKeyB64 }),
  setLocked: (publicKeyB64, canRestore) =>
    set({ ...noKeys, status: 'locked', publicKeyB64, canRestore, error: null }),
  setAbsent: () => set({ ...noKeys, status: 'absent', canRestore: false }),
  setError: (error) => set({ status: 'error', error }),
  setPendingRecovery: (pendingRecovery) => set({ pendingRecovery }),
  setSigningKeyConflict: (signingKeyConflict) => set({ signingKeyConflict }),
  setSigningKeyNeedsReauth: (signingKeyNeedsReauth) => set({ signingKeyNeedsReauth }),
  setBackupNeedsReauth: (backupNeedsReauth) => set({ backupNeedsReauth }),
  clear: () => set(initialState),
}));

whenAccountLeaves(() => useE2eeStore.getState().clear());

// Work that ends during a sign-out may bring the keys back after they have been cleared.
useAuthStore.subscribe(({ user }, { user: before }) => {
  if (before !== null && before.id !== user?.id) useE2eeStore.getState().clear();
});

/** The account's own public keys, once all three are known. */
export function publicIdentityOf({
  publicKeyB64,
  pqPublicKeyB64,
  signingPublicKeyB64,
}: Pick<
  KeyState,
  'publicKeyB64' | 'pqPublicKeyB64' | 'signingPublicKeyB64'
>): PublicIdentity | null {
  return readPublicIdentity({
    p256: publicKeyB64,
    mlKem: pqPublicKeyB64,
    signing: signingPublicKeyB64,
  });
}

/** The own private key that belongs to a public key, or the current one when none is named. */
export function privateKeyFor(publicKeyB64?: string | null): CryptoKey | null {
  const { privateKey, privateKeysByPublicKey } = useE2eeStore.getState();
  if (!publicKeyB64) return privateKey;
  return privateKeysByPublicKey.get(normalizePublicKeyText(publicKeyB64)) ?? null;
}
