import { useAuthStore } from '@/account/authStore';
import type { CurrentUser } from '@/account/currentUser';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { resetIdentity, resolveKeyState } from '@/crypto/identity/keyService';
import {
  confirmPendingRecovery,
  regenerateRecoveryKey,
  unlockWithRecovery,
} from '@/crypto/identity/recovery';
import type { Cut } from './pages';

/** Lets a test reach into the page that it has opened; see `openPage`. */
const page = {
  signIn: (user: CurrentUser) => useAuthStore.getState().setAuthenticated(user),
  keys: useE2eeStore,
  resolveKeyState,
  resetIdentity,
  unlockWithRecovery,
  regenerateRecoveryKey,
  confirmPendingRecovery,
  /** From the request that is cut on, nothing more leaves this page. Resolves when that happens. */
  cutAt: ({ path, answered }: Cut) =>
    new Promise<void>((resolve) => {
      const send = window.fetch.bind(window);
      let isOver = false;
      window.fetch = async (input, init) => {
        const isCut = !isOver && init?.method !== 'GET' && String(input).endsWith(path);
        if (isCut) {
          isOver = true;
          if (answered) await send(input, init);
          resolve();
        }
        return isOver ? new Promise<Response>(() => undefined) : send(input, init);
      };
    }),
};

export type Page = typeof page;

Object.assign(window, { page });
