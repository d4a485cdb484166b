import { create } from 'zustand';
import { useAuthStore } from '@/session/authStore';

interface IdentityChangeState {
  /** People whose new identity key waits for the user's confirmation. */
  peers: ReadonlySet<number>;
  record(userId: number): void;
  clear(userId: number): void;
  isPending(userId: number): boolean;
}

export const useIdentityChangeStore = create<IdentityChangeState>()((set, get) => ({
  peers: new Set(),
  record(userId) {
    const { peers } = get();
    if (!peers.has(userId)) set({ peers: new Set(peers).add(userId) });
  },
  clear(userId) {
    const { peers } = get();
    if (peers.has(userId)) set({ peers: new Set([...peers].filter((id) => id !== userId)) });
  },
  isPending: (userId) => get().peers.has(userId),
}));

/** Brings the other tabs, which have notes of their own, the id of somebody whose new keys were accepted in one. */
export const acceptedIdentities = new BroadcastChannel('osmire-accepted-identities');

/** The same operations for code outside the user interface. */
export const pendingIdentityChanges: Pick<IdentityChangeState, 'record' | 'clear' | 'isPending'> =
  useIdentityChangeStore.getState();

useAuthStore.subscribe(({ user }, { user: before }) => {
  if (before?.id !== user?.id) useIdentityChangeStore.setState({ peers: new Set() });
});
