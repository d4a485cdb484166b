import { create } from 'zustand';
import type { DialogType } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import type { CallPeer, CallType } from './callStore';
import { whenCallsAreHeard } from './callsHeard';

/* The ways into calls and rooms, whose code comes when somebody takes one. */

/** How many of them wait for their code: seconds on a slow line, which `OpeningSign` shows. */
export const useOpeningStore = create(() => ({ count: 0 }));

async function fetchWay<Way>(load: () => Promise<Way>): Promise<Way | null> {
  const change = (by: number) => useOpeningStore.setState(({ count }) => ({ count: count + by }));
  change(1);
  try {
    return await load();
  } catch {
    return null;
  } finally {
    change(-1);
  }
}

type StartCall = (dialogId: number, type: CallType, peer: CallPeer) => Promise<void>;

export const startCall: StartCall = async (...call) => {
  const engine = await fetchWay(async () => {
    const [placing] = await Promise.all([import('./engine/placeCall'), import('./screen/CallUI')]);
    return placing;
  });
  if (engine !== null) {
    // The server answers at once, and nobody would know that the other side has accepted.
    await whenCallsAreHeard();
    await engine.startCall(...call);
  } else {
    toast.error(text('Could not start call'), text('Osmire could not start the call. Try again.'));
  }
};

/** Shows the way into the room of a conversation. */
type OpenLobby = (dialogId: number, title: string, dialogType: DialogType) => Promise<void>;

export const openLobby: OpenLobby = async (...room) => {
  const engine = await fetchWay(() => import('./rooms/engine/lobby'));
  if (engine !== null) await engine.openLobby(...room);
  else {
    toast.error(text('Could not open the room'), text('Check your connection and try again.'));
  }
};
