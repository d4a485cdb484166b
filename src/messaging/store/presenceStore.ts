/*
 * Holds in memory who is online, when people were last seen and who is typing where. Callers
 * report signs of presence through the setters, which replace the changed records instead of
 * altering them, so subscribers can compare by identity. Typing marks carry an expiry time but no
 * timer: they stay in the state until `pruneTyping` is called. When the account leaves, everything
 * returns to the initial state.
 */
import { create } from 'zustand';
import { whenAccountLeaves } from '@/session/accounts';

/** How long somebody counts as typing after the last sign of it, in milliseconds. */
const TYPING_LIFETIME = 6000;

interface TypingMark {
  username: string;
  /** Epoch milliseconds. */
  expires: number;
}

type TypingMarks = Readonly<Record<number, TypingMark>>;

interface PresenceState {
  online: Readonly<Record<number, boolean>>;
  lastSeen: Readonly<Record<number, string | null>>;
  /** Who is typing, by conversation and user. */
  typing: Readonly<Record<number, TypingMarks>>;
  /** Without `lastSeenAt` the time that is known stays. */
  setPresence: (userId: number, online: boolean, lastSeenAt?: string | null) => void;
  setTyping: (dialogId: number, userId: number, username: string, on: boolean) => void;
  /** Forgets who has stopped without saying so. */
  pruneTyping: () => void;
  isOnline: (userId: number) => boolean;
}

export const usePresenceStore = create<PresenceState>()((set, get) => ({
  online: {},
  lastSeen: {},
  typing: {},
  // `undefined` and `null` differ here: `undefined` keeps the known time, while `null` overwrites
  // it.
  setPresence: (userId, online, lastSeenAt) =>
    set((state) => ({
      online: { ...state.online, [userId]: online },
      ...(lastSeenAt !== undefined && { lastSeen: { ...state.lastSeen, [userId]: lastSeenAt } }),
    })),
  setTyping: (dialogId, userId, username, on) =>
    set(({ typing }) => {
      // Takes the user's earlier mark out first, so a repeated sign renews the expiry and `on`
      // being false simply leaves the mark out.
      const { [userId]: _before, ...others } = typing[dialogId] ?? {};
      const marks = on
        ? { ...others, [userId]: { username, expires: Date.now() + TYPING_LIFETIME } }
        : others;
      return { typing: { ...typing, [dialogId]: marks } };
    }),
  pruneTyping: () =>
    set((state) => {
      const now = Date.now();
      const isOver = ({ expires }: TypingMark) => expires <= now;
      const conversations = Object.entries(state.typing);
      // Returning the same state object keeps zustand from notifying subscribers, so pruning often
      // costs no renders.
      if (!conversations.some(([, marks]) => Object.values(marks).some(isOver))) return state;
      const left = conversations.map(([dialogId, marks]): [string, TypingMarks] => [
        dialogId,
        Object.fromEntries(Object.entries(marks).filter(([, mark]) => !isOver(mark))),
      ]);
      return {
        typing: Object.fromEntries(left.filter(([, marks]) => Object.keys(marks).length > 0)),
      };
    }),
  // Somebody of whom nothing has been reported counts as offline.
  isOnline: (userId) => get().online[userId] ?? false,
}));

whenAccountLeaves(() => usePresenceStore.setState(usePresenceStore.getInitialState()));
