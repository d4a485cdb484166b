import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { describeError } from '@/api/errors';
import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { readFirst } from '@/messaging/api/readFirst';
import { useMessageStore } from '@/messaging/store/messageStore';
import { beginVisit } from '@/messaging/sync/loadMessages';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { useRetry } from '@/ui/useRetry';
import { findMessage } from './findMessage';
import { BubblesToCome } from './ListSkeleton';
import type { ListScroll } from './listScroll';
import { observeNearViewport } from './nearViewport';

/** Browsers ask a server for six things at a time: one line is left for what somebody presses meanwhile. */
const AT_ONCE = 5;

interface RestOfBranchProps {
  dialogId: number;
  /** Oldest first. */
  missing: readonly number[];
  /** The messages below. */
  messages: readonly ChatMessage[];
  scroll: RefObject<ListScroll | null>;
  onGone: (messageIds: readonly number[]) => void;
}

/** Stands where older messages of a branch will be, and fetches them while somebody is near, the newest first. */
export function RestOfBranch({ dialogId, missing, messages, scroll, onGone }: RestOfBranchProps) {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const element = useRef<HTMLDivElement>(null);
  const [failure, setFailure] = useState<unknown>(null);
  const hasFailed = failure !== null;
  const tryAgain = () => setFailure(null);
  // The keys of the list do not lead to the button.
  useRetry(hasFailed, tryAgain);

  const holdRows = useEffectEvent(() => {
    // The first one looks different once there is another before it.
    const row = messages[1] ?? messages[0];
    if (row) scroll.current?.holdRow(row.id);
  });

  // As a text, it stays the same when something else arrives.
  const wanted = missing.slice(-AT_ONCE).join();
  useEffect(() => {
    const target = element.current;
    if (target === null || hasFailed) return;
    const leaving = new AbortController();
    const visit = beginVisit(me, dialogId, leaving.signal);
    const ids = wanted.split(',').map(Number);
    const stop = observeNearViewport(target, async ({ isIntersecting }) => {
      if (!isIntersecting) return;
      stop();
      try {
        const found = await readFirst(
          Promise.all(ids.map((id) => findMessage(id, dialogId, leaving.signal))),
        );
        if (!visit.isCurrent()) return;
        holdRows();
        const there = found.filter((message) => message !== null);
        useMessageStore.getState().mergeSearchPage(dialogId, { messages: there });
        onGone(ids.filter((_, place) => found[place] === null));
      } catch (error) {
        if (visit.isCurrent()) setFailure(error);
      }
    });
    return () => {
      leaving.abort();
      stop();
    };
  }, [me, dialogId, wanted, hasFailed, onGone]);

  return (
    <div ref={element} className="rest-of-branch">
      {hasFailed ? (
        <div className="missing-messages max-w-80 flex-col text-center">
          {describeError(failure)}
          <Button variant="ghost" size="sm" onClick={tryAgain}>
            {translate('Try again')}
          </Button>
        </div>
      ) : (
        <BubblesToCome />
      )}
    </div>
  );
}
