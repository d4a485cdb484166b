import { create } from 'zustand';
import { setSocketToken } from '@/api/sharedSocket';
import { settledWithin } from '@/lib/settledWithin';
import { sayFarewell } from './accounts';
import { useAuthStore } from './authStore';
import { finishSignOut } from './finishSignOut';
import { leaveAccount } from './leaveAccount';
import { markSignOut, setLeaving } from './sessionExchange';

const FAREWELL_PATIENCE = 3_000;

const useSigningOut = create(() => false);

/** Whether somebody is signing out, wherever that was asked for. */
export const useIsSigningOut = () => useSigningOut();

/** Signs out and empties the device of the account, whether or not the server can be reached. */
export async function logout(): Promise<void> {
  markSignOut();
  setLeaving(true);
  useSigningOut.setState(true, true);
  await settledWithin(FAREWELL_PATIENCE, sayFarewell());
  useAuthStore.getState().invalidateSession();
  setSocketToken(null);
  await leaveAccount('signed-out', finishSignOut);
  useAuthStore.getState().setUnauthenticated();
  setLeaving(false);
  useSigningOut.setState(false, true);
}
