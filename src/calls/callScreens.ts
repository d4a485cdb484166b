import type { DialogType } from '@/contract/dialogs';
import type { CallPeer, CallType } from './callStore';

/*
 * The ways into calls and rooms, whose code comes when somebody takes one. Rooms have no screens yet: what leads to
 * one is left out of the app as long as `openLobby` is null.
 */

export type StartCall = (dialogId: number, type: CallType, peer: CallPeer) => Promise<void>;

export const startCall: StartCall = async (...call) => {
  const engine = await import('./engine/placeCall');
  await engine.startCall(...call);
};

/** Shows the way into the room of a conversation. */
export type OpenLobby = (dialogId: number, title: string, dialogType: DialogType) => Promise<void>;

export const openLobby: OpenLobby | null = null;
