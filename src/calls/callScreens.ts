import type { DialogType } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';
import type { CallPeer, CallType } from './callStore';

/* The ways into calls and rooms, whose code comes when somebody takes one. */

export type StartCall = (dialogId: number, type: CallType, peer: CallPeer) => Promise<void>;

export const startCall: StartCall = async (...call) => {
  const engine = await import('./engine/placeCall').catch(() => null);
  if (engine !== null) await engine.startCall(...call);
  else {
    toast.error(text('Could not start call'), text('Osmire could not start the call. Try again.'));
  }
};

/** Shows the way into the room of a conversation. */
export type OpenLobby = (dialogId: number, title: string, dialogType: DialogType) => Promise<void>;

export const openLobby: OpenLobby = async (...room) => {
  const engine = await import('./rooms/engine/lobby').catch(() => null);
  if (engine !== null) await engine.openLobby(...room);
  else {
    toast.error(text('Could not open the room'), text('Check your connection and try again.'));
  }
};
