import type { OpenLobby } from '@/calls/callScreens';

/** Shows the lobby of a conversation's room. Brings the room back that this device is in already. */
export const openLobby: OpenLobby = async () => undefined;

export const setLobbyMic: (on: boolean) => Promise<void> = async () => undefined;

export const setLobbyCam: (on: boolean) => Promise<void> = async () => undefined;

export const cancelLobby: () => void = () => undefined;
