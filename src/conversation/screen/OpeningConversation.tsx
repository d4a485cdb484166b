/*
 * Fills the screen while a conversation is not known yet, either with a placeholder or, once
 * loading has failed, with the reason and a button to try again. ChatView draws it beside the
 * empty message area and passes in the error, the retry and the way back.
 */
import { describeError } from '@/api/errors';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { Skeleton } from '@/ui/controls/Skeleton';
import { BackIcon } from '@/ui/icons';

interface OpeningConversationProps {
  /** Why nothing is known of the conversation. */
  error: unknown;
  /**
   * Offered only together with an error; while loading goes on there is nothing to press but the
   * way back.
   */
  retry: () => void;
  /**
   * The way back stays in both states, so a failed load does not hold anyone here. The button is
   * hidden on wide screens.
   */
  leave: () => void;
}

/** Stands in the place of a conversation of which nothing is known yet. */
export function OpeningConversation({ error, retry, leave }: OpeningConversationProps) {
  // Serves as the visible heading and as the name of the status region. The grey bars are hidden
  // from screen readers, which would find nothing in them.
  const title = translate('Opening private conversation');
  return (
    <div className="opening-conversation">
      <header className="screen-bar">
        <IconButton label={translate('Back')} className="lg:hidden" onClick={leave}>
          <BackIcon />
        </IconButton>
      </header>
      {error ? (
        <EmptyState
          className="m-auto"
          title={translate('Couldn’t load this conversation')}
          description={describeError(error)}
          action={<Button onClick={retry}>{translate('Try again')}</Button>}
        />
      ) : (
        <div role="status" aria-label={title} className="m-auto w-full max-w-xl px-4 text-center">
          <h2 className="font-semibold text-lg">{title}</h2>
          <p className="mt-1 text-balance text-muted">
            {translate('Restoring your cached messages while Osmire refreshes this chat…')}
          </p>
          <div aria-hidden="true" className="mt-8 grid gap-2.5">
            <Skeleton className="h-11 w-3/5 rounded-xl" />
            <Skeleton className="ms-auto h-11 w-1/2 rounded-xl" />
            <Skeleton className="h-16 w-2/3 rounded-xl" />
          </div>
        </div>
      )}
    </div>
  );
}
