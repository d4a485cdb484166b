import { create } from 'zustand';
import type { AdvisorTurn } from '@/contract/ai';
import { text } from '@/i18n/text';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import {
  type AdvisorSession,
  advisorSessionTitle,
  type ChatChange,
  cleared,
  createAdvisorSession,
  renamed,
  type TurnSources,
  withAnswer,
  withFirst,
  without,
} from './advisorChat';
import { changeStoredChats } from './storedChats';

const SEEDED_TURNS = 24;

interface ChatState {
  /** Null while no advisor is open. */
  userId: number | null;
  /** Empty until they have been read. */
  sessions: readonly AdvisorSession[];
  /** The first one counts when it is not among them. */
  activeId: string;
}

const closed: ChatState = { userId: null, sessions: [], activeId: '' };

export const useChatStore = create<ChatState>()(() => closed);

export const activeIn = ({
  sessions,
  activeId,
}: Pick<ChatState, 'sessions' | 'activeId'>): AdvisorSession | undefined =>
  sessions.find(({ id }) => id === activeId) ?? sessions[0];

export const activeSession = () => activeIn(useChatStore.getState());

/** The current chat stays the one that is on the screen, also when another tab begins one before it. */
const show = (sessions: readonly AdvisorSession[]) =>
  useChatStore.setState(({ activeId }) => ({
    sessions,
    activeId: activeIn({ sessions, activeId })?.id ?? '',
  }));

let opening: Promise<void> = Promise.resolve();
let latestChange = 0;
let tabs: BroadcastChannel | null = null;

/** Shows a change at once, and then what came of it in storage. Never fails: a notice says when it was not saved. */
async function changeChats(change: ChatChange): Promise<void> {
  const { userId } = useChatStore.getState();
  if (userId === null) return;
  latestChange += 1;
  const number = latestChange;
  show(change(useChatStore.getState().sessions));
  try {
    const sessions = await changeStoredChats(userId, change);
    const isLatest = number === latestChange && useChatStore.getState().userId === userId;
    if (isLatest) show(sessions);
    tabs?.postMessage(userId);
  } catch {
    if (currentSession()?.userId === userId) {
      toast.error(text('Your chats could not be saved on this device.'));
    }
  }
}

/** What another tab has changed. */
async function readAgain(userId: number): Promise<void> {
  const before = latestChange;
  const sessions = await changeStoredChats(userId, (all) => all).catch(() => null);
  const isUsable = before === latestChange && useChatStore.getState().userId === userId;
  if (sessions !== null && isUsable) show(sessions);
}

/** `readHistory` gives the last chat of versions that kept no list. */
async function open(
  userId: number,
  readHistory: () => Promise<readonly AdvisorTurn[]>,
): Promise<void> {
  const history = (await readHistory().catch(() => [])).slice(-SEEDED_TURNS);
  const first = createAdvisorSession();
  if (history.length > 0) first.title = advisorSessionTitle(history[0]?.content ?? '');
  const start = { ...first, turns: history };
  const sessions = await changeStoredChats(userId, (all) => (all.length > 0 ? all : [start])).catch(
    () => [first],
  );
  if (useChatStore.getState().userId === userId) show(sessions);
}

/** Reads the chats of an account; the returned function forgets them. */
export function openChats(
  userId: number,
  readHistory: () => Promise<readonly AdvisorTurn[]>,
): () => void {
  useChatStore.setState({ ...closed, userId });
  tabs = new BroadcastChannel('osmire-advisor-chats');
  tabs.onmessage = ({ data }) => {
    if (data === userId) void readAgain(userId);
  };
  opening = open(userId, readHistory);
  return () => {
    tabs?.close();
    tabs = null;
    useChatStore.setState(closed);
  };
}

/** A question that is asked before the chats have come waits for them, and joins the current one. */
export const chatsOpened = (): Promise<void> => opening;

export const selectChat = (activeId: string) => useChatStore.setState({ activeId });

/** Gives false when the current one is still empty. */
export function startChat(): boolean {
  const active = activeSession();
  if (active === undefined || active.turns.length === 0) return false;
  const session = createAdvisorSession();
  selectChat(session.id);
  void changeChats(withFirst(session));
  return true;
}

export const renameChat = (id: string, title: string) => void changeChats(renamed(id, title));
export const deleteChat = (id: string) => void changeChats(without(id, createAdvisorSession()));
export const clearChat = (id: string) => void changeChats(cleared(id));

export const appendSessionTurn = (
  session: AdvisorSession,
  question: string,
  answer: string,
  sources: TurnSources,
): Promise<void> => changeChats(withAnswer(session, question, answer, sources));
