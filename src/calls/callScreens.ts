import type { DialogType } from '@/contract/dialogs';
import type { CallPeer, CallType } from './callStore';

/*
 * Calls and rooms have no screens yet. What leads to one is left out of the app as long as it is null here.
 */

export type StartCall = (dialogId: number, type: CallType, peer: CallPeer) => Promise<void>;

export const startCall: StartCall | null = null;

/** Shows the way into the room of a conversation. */
export type OpenLobby = (dialogId: number, title: string, dialogType: DialogType) => Promise<void>;

export const openLobby: OpenLobby | null = null;
