import { useEffect, useMemo, useState } from 'react';
import { askAgain } from '@/api/askAgain';
import type { ChatMessage } from '@/contract/messages';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { readDialogPlaintexts } from '@/crypto/vault/plaintextStore';
import { searchDialogMessages } from '@/messaging/api/searchApi';
import { checkReaders } from '@/messaging/guards/audience';
import { emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { beginVisit } from '@/messaging/sync/loadMessages';
import { useHiddenMessagesStore } from '@/preferences/hiddenMessagesStore';
import { useAuthStore } from '@/session/authStore';
import { useRetry } from '@/ui/useRetry';
import { addToIndex, findMessages, SHORTEST_QUERY, type TextIndex } from './findMessages';
import { readWholeHistory } from './readWholeHistory';

const TYPING_PAUSE_MS = 180;

/** Reads the stored texts of a conversation once, and gives what it has of them so far. */
function useStoredTexts(dialogId: number): { index: TextIndex; isReading: boolean } {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const [state, setState] = useState({ index: new Map() as TextIndex, isReading: true });
  useEffect(() => {
    let isGone = false;
    const index: TextIndex = new Map();
    const publish = (isReading: boolean) => setState({ index, isReading });
    publish(true);
    async function read() {
      for await (const texts of readDialogPlaintexts(userId, dialogId)) {
        if (isGone) return;
        addToIndex(index, texts);
        publish(true);
      }
    }
    read()
      .catch(() => undefined)
      .then(() => isGone || publish(false));
    return () => {
      isGone = true;
    };
  }, [userId, dialogId]);
  return state;
}

type Progress = 'reading' | 'read' | 'broken off';

/**
 * Reads what this device has not read yet, for as long as it is `wanted`, and adds it to the index. `read` is another
 * object each time.
 */
function useWholeHistory(dialogId: number, index: TextIndex, wanted: boolean) {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const [state, setState] = useState({ index, progress: 'reading' as Progress });
  const progress = state.index === index ? state.progress : 'reading';
  const isWanted = wanted && progress === 'reading';
  useEffect(() => {
    if (!isWanted) return;
    const leaving = new AbortController();
    const visit = beginVisit(userId, dialogId, leaving.signal);
    const tell = (next: Progress) => visit.isCurrent() && setState({ index, progress: next });
    const isKnown = ({ id, revision = 1 }: ChatMessage) => index.get(id)?.revision === revision;
    async function read() {
      for await (const texts of readWholeHistory(visit, isKnown)) {
        addToIndex(index, texts);
        tell('reading');
      }
    }
    read().then(
      () => tell('read'),
      () => tell('broken off'),
    );
    return () => leaving.abort();
  }, [userId, dialogId, index, isWanted]);
  const isBrokenOff = wanted && progress === 'broken off';
  useRetry(isBrokenOff, () => setState({ index, progress: 'reading' }));
  return { progress, read: state };
}

interface ServerMatches {
  ids: readonly number[];
  isSearching: boolean;
  hasFailed: boolean;
}

const noMatches: ServerMatches = { ids: [], isSearching: false, hasFailed: false };

/** What the server finds where it can read the messages anyway. */
function useServerMatches(dialogId: number, query: string, isEncrypted: boolean): ServerMatches {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const [state, setState] = useState(noMatches);
  const wanted = query.trim();
  const isWanted = !isEncrypted && wanted.length >= SHORTEST_QUERY;
  const [retries, setRetries] = useState(0);
  useRetry(state.hasFailed, () => setRetries(retries + 1));
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has failed is asked once more
  useEffect(() => {
    if (!isWanted) {
      setState(noMatches);
      return;
    }
    setState(({ ids }) => ({ ids, isSearching: true, hasFailed: false }));
    const change = new AbortController();
    const timer = setTimeout(async () => {
      const search = async () => {
        await checkReaders(userId, { dialogId, dialogType: 'channel' });
        return searchDialogMessages(dialogId, wanted, change.signal);
      };
      const found = await askAgain(search).catch(() => null);
      if (change.signal.aborted) return;
      const ids = (found ?? []).filter(({ isDeleted }) => !isDeleted).map(({ id }) => id);
      setState({ ids, isSearching: false, hasFailed: found === null });
    }, TYPING_PAUSE_MS);
    return () => {
      clearTimeout(timer);
      change.abort();
    };
  }, [dialogId, wanted, isWanted, retries]);
  return state;
}

/**
 * The messages of a conversation in which these words stand. What was said in private is searched on this device
 * alone: the server cannot read the messages, but it would read the search.
 */
export function useConversationSearch(dialogId: number, query: string, isEncrypted: boolean) {
  const stored = useStoredTexts(dialogId);
  const { index, isReading } = stored;
  const canOpen = useE2eeStore(({ status }) => status === 'unlocked');
  const isSearched = isEncrypted && query.trim().length >= SHORTEST_QUERY;
  const isWanted = isSearched && canOpen && !isReading;
  const { progress, read } = useWholeHistory(dialogId, index, isWanted);
  const { ids: serverIds, isSearching, hasFailed } = useServerMatches(dialogId, query, isEncrypted);
  const conversation = useMessageStore(({ byDialog }) => byDialog[dialogId]) ?? emptyDialogEntry;
  const hidden = useHiddenMessagesStore((state) => state.hidden);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `stored` and `read` tell that the index has other texts
  const own = useMemo(
    () => findMessages(query, conversation, index, hidden),
    [query, conversation, stored, read, hidden],
  );
  const results = useMemo(
    () => [...new Set([...serverIds.filter((id) => !hidden.has(id)), ...own])],
    [serverIds, own, hidden],
  );
  return {
    results,
    /** The first results may still change places. */
    isSearching: isSearching || (isReading && results.length === 0),
    isReadingOn: isReading || (isSearched && canOpen && progress === 'reading'),
    /** There may be more that nobody can look for at the moment. */
    isPartial: hasFailed || (isSearched && progress !== 'read'),
  };
}
