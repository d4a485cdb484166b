/*
 * Holds what the page shows of a direct connection: its links, its overall status, the
 * conversation and the draft. The engine writes here through the setters and keeps its own links
 * elsewhere. New messages, own or received, go through one append that drops repeated ids, and
 * reports on their delivery find them again by id. The state creator stands apart from the hook,
 * so that further stores can be made from it.
 */
import { create, type StateCreator } from 'zustand';
import { safeStorage } from '@/lib/storage';
import { keepLocalState } from '@/preferences/localState';

/**
 * Serves one link as well as the whole connection. The whole is idle until the engine first
 * publishes, and again after a clear.
 */
export type DirectConnectStatus =
  'idle' | 'connecting' | 'waiting' | 'connected' | 'degraded' | 'failed' | 'closed';
export type DirectConnectMode = 'lan' | 'mesh';

export interface DirectConnectLink {
  id: string;
  status: DirectConnectStatus;
  verificationCode: string | null;
}

export interface DirectConnectMessage {
  id: string;
  text: string;
  at: number;
  mine: boolean;
  /** Who wrote it, in a mesh. */
  sender?: string;
  /**
   * A received message is delivered from the start. An own one begins as pending and is marked
   * later.
   */
  delivery: 'pending' | 'delivered' | 'failed';
}

export interface DirectConnectState {
  status: DirectConnectStatus;
  mode: DirectConnectMode;
  links: readonly DirectConnectLink[];
  /** Oldest first. */
  messages: readonly DirectConnectMessage[];
  /** Half a message. It outlasts the line, which may break while somebody writes. */
  draft: string;
  /**
   * That of the first open link, or null while none is open or the code is not ready.
   */
  verificationCode: string | null;
  peerLabel: string | null;
  lastActivityAt: number | null;
  setNetwork: (mode: DirectConnectMode, links: readonly DirectConnectLink[]) => void;
  setStatus: (status: DirectConnectStatus) => void;
  setVerificationCode: (code: string | null) => void;
  setPeerLabel: (label: string | null) => void;
  writeDraft: (draft: string) => void;
  touch: (at?: number) => void;
  sendLocal: (id: string, text: string, at: number) => void;
  receive: (id: string, text: string, at: number, sender?: string) => void;
  markDelivered: (id: string) => void;
  markFailed: (id: string) => void;
  clearHistory: () => void;
  clear: () => void;
}

/**
 * With 500 messages kept, the next one pushes out the oldest.
 */
const MAX_MESSAGES = 500;

/**
 * The mode is left out, so a clear keeps the one that was last set.
 */
const noSession = {
  status: 'idle',
  links: [],
  messages: [],
  draft: '',
  verificationCode: null,
  peerLabel: null,
  lastActivityAt: null,
} satisfies Partial<DirectConnectState>;

// Earlier versions kept the conversation in the clear.
safeStorage.remove('osmire.direct-connect.v2');

export const directConnectState: StateCreator<DirectConnectState> = (set) => {
  const append = (message: DirectConnectMessage) =>
    set(({ messages }) => {
      // A mesh may bring one message on several ways.
      if (messages.some(({ id }) => id === message.id)) return { lastActivityAt: message.at };
      // Messages stand in the order in which they arrived here, whatever their own times say.
      return {
        messages: [...messages, message].slice(-MAX_MESSAGES),
        lastActivityAt: message.at,
      };
    });
  // An id that is no longer in the list changes no message, so a late report after a cleared
  // history does no harm.
  const mark = (id: string, delivery: DirectConnectMessage['delivery']) =>
    set(({ messages }) => ({
      messages: messages.map((message) => (message.id === id ? { ...message, delivery } : message)),
    }));
  return {
    ...noSession,
    mode: 'lan',
    setNetwork: (mode, links) => set({ mode, links }),
    setStatus: (status) => set({ status }),
    setVerificationCode: (verificationCode) => set({ verificationCode }),
    setPeerLabel: (peerLabel) => set({ peerLabel }),
    writeDraft: (draft) => set({ draft }),
    touch: (at = Date.now()) => set({ lastActivityAt: at }),
    sendLocal: (id, text, at) => append({ id, text, at, mine: true, delivery: 'pending' }),
    receive: (id, text, at, sender) =>
      append({ id, text, at, mine: false, ...(sender && { sender }), delivery: 'delivered' }),
    markDelivered: (id) => mark(id, 'delivered'),
    markFailed: (id) => mark(id, 'failed'),
    // Leaves the draft, the links and the status as they are, unlike a full clear.
    clearHistory: () => set({ messages: [], lastActivityAt: null }),
    clear: () => set(noSession),
  };
};

export const useDirectConnectStore = create(directConnectState);

keepLocalState({ reset: () => useDirectConnectStore.getState().clear() });
