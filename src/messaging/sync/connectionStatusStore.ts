/*
 * Holds one connection status for the whole page; setting it replaces the old one, while
 * `everConnected` turns true at the first 'connected' and no later status takes it back.
 */
import { create } from 'zustand';

export type ConnectionStatus = 'connecting' | 'connected' | 'reconnecting' | 'offline';

export interface ConnectionStatusState {
  /** `connecting` until the page has been connected for the first time. */
  status: ConnectionStatus;
  everConnected: boolean;
  setStatus: (status: ConnectionStatus) => void;
}

export const useConnectionStatusStore = create<ConnectionStatusState>()((set) => ({
  status: 'connecting',
  everConnected: false,
  setStatus: (status) =>
    set(({ everConnected }) => ({
      status,
      everConnected: everConnected || status === 'connected',
    })),
}));
