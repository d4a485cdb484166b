import { type RefObject, useEffect, useRef, useState } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { translate } from '@/i18n/translate';
import { fillGap } from '@/messaging/sync/fillGap';
import { beginVisit } from '@/messaging/sync/loadMessages';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { useRetry } from '@/ui/useRetry';
import type { ListScroll } from './listScroll';
import { observeNearViewport } from './nearViewport';

interface MissingMessagesProps {
  before: ChatMessage;
  scroll: RefObject<ListScroll | null>;
}

/** Stands where messages are missing, so that nobody reads on over them, and fetches them while somebody is near. */
export function MissingMessages({ before: { id, dialogId }, scroll }: MissingMessagesProps) {
  const me = useAuthStore(({ user }) => user?.id ?? 0);
  const element = useRef<HTMLDivElement>(null);
  const [hasFailed, setFailed] = useState(false);
  const tryAgain = () => setFailed(false);
  // The keys of the list do not lead to the button.
  useRetry(hasFailed, tryAgain);

  useEffect(() => {
    const target = element.current;
    if (target === null || hasFailed) return;
    const leaving = new AbortController();
    const visit = beginVisit(me, dialogId, leaving.signal);
    let stop = () => {};
    // Each page may push this place away from the reader: then nobody waits for the next one.
    const watch = () => {
      stop = observeNearViewport(target, async ({ isIntersecting }) => {
        if (!isIntersecting) return;
        stop();
        const readsAbove = scroll.current?.readsAbove(target) ?? false;
        try {
          await fillGap(visit, id, readsAbove, () => scroll.current?.holdRow(id));
          if (visit.isCurrent()) watch();
        } catch {
          if (visit.isCurrent()) setFailed(true);
        }
      });
    };
    watch();
    return () => {
      leaving.abort();
      stop();
    };
  }, [me, dialogId, id, hasFailed, scroll]);

  return (
    <div ref={element} className="missing-messages">
      {hasFailed ? (
        <Button variant="ghost" size="sm" onClick={tryAgain}>
          {translate('Load more messages')}
        </Button>
      ) : (
        <>
          <Spinner size={16} />
          {translate('Loading more messages…')}
        </>
      )}
    </div>
  );
}
