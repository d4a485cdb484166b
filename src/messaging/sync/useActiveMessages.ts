import { useCallback, useEffect, useRef, useState } from 'react';
import { describeApiError } from '@/api/errors';
import type { ChatMessage } from '@/contract/messages';
import { isPositiveId } from '@/lib/ids';
import { dialogEntry, emptyDialogEntry, useMessageStore } from '@/messaging/store/messageStore';
import { holdMessages } from '@/messaging/store/releaseMessages';
import { useAuthStore } from '@/session/authStore';
import { toast } from '@/ui/overlays/toast';
import { followConversation } from './followConversation';
import { beginVisit, loadOlderMessages } from './loadMessages';

interface ActiveMessages {
  items: ChatMessage[];
  hasMore: boolean;
  /** No message of the conversation is known yet. */
  loading: boolean;
  /** The server has told what is new, or cannot be asked. */
  isChecked: boolean;
  loadingOlder: boolean;
  /** Why there is nothing to show, in the language of the app. */
  error: string | null;
  /** Settles when the page is in, or could not be fetched. */
  loadOlder: () => Promise<void>;
  /** After an error. */
  retry: () => void;
}

interface LoadingState {
  /** The visit that it tells of. */
  place: string;
  isOpened: boolean;
  loadingOlder: boolean;
  error: string | null;
}

const initialState = (place: string): LoadingState => ({
  place,
  isOpened: false,
  loadingOlder: false,
  error: null,
});

/** The messages of the conversation on screen, kept up to date while it is there. */
export function useActiveMessages(dialogId: number): ActiveMessages {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const entry = useMessageStore(({ byDialog }) => byDialog[dialogId]) ?? emptyDialogEntry;
  const place = `${userId}:${dialogId}`;
  const [latest, setLatest] = useState(() => initialState(place));
  // What happened in another conversation must not show for a single frame in this one.
  const state = latest.place === place ? latest : initialState(place);
  const olderRequest = useRef<AbortController | null>(null);
  const [attempt, setAttempt] = useState(0);

  const patch = useCallback(
    (fields: Partial<LoadingState>) =>
      setLatest((now) => ({ ...(now.place === place ? now : initialState(place)), ...fields })),
    [place],
  );

  const retry = useCallback(() => {
    patch({ isOpened: false, error: null });
    setAttempt((count) => count + 1);
  }, [patch]);

  useEffect(() => holdMessages(dialogId), [dialogId]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt begins anew
  useEffect(() => {
    if (!userId || !isPositiveId(dialogId)) return;
    const leaving = new AbortController();
    followConversation(userId, dialogId, leaving.signal, {
      onOpened: (error) => patch({ isOpened: true, error }),
      onStuck: () => setAttempt((count) => count + 1),
      onEmptied: retry,
    });
    return () => {
      leaving.abort();
      olderRequest.current?.abort();
      olderRequest.current = null;
    };
  }, [userId, dialogId, patch, retry, attempt]);

  const loadOlder = useCallback(async () => {
    const { hasMore, nextBeforeId } = dialogEntry(dialogId);
    if (!userId || !hasMore || nextBeforeId === null || olderRequest.current !== null) return;
    const request = new AbortController();
    olderRequest.current = request;
    patch({ loadingOlder: true });
    const visit = beginVisit(userId, dialogId, request.signal);
    try {
      await loadOlderMessages(visit);
    } catch (error) {
      const why = describeApiError(error);
      if (visit.isCurrent()) toast.error('Could not load earlier messages', why);
    }
    if (olderRequest.current !== request) return;
    olderRequest.current = null;
    patch({ loadingOlder: false });
  }, [userId, dialogId, patch]);

  return {
    items: entry.items,
    hasMore: entry.hasMore,
    loading: !entry.loaded && !state.isOpened,
    isChecked: state.isOpened,
    loadingOlder: state.loadingOlder,
    error: entry.loaded ? null : state.error,
    loadOlder,
    retry,
  };
}
