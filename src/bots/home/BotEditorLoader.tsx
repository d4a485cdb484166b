import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { isApiError } from '@/api/errors';
import { botKeys, botsApi } from '@/bots/botsApi';
import { translate, useLanguage } from '@/i18n/translate';
import { botErrorText } from '@/messaging/bots/botTexts';
import { useAuthStore } from '@/session/authStore';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { BotIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { BotHome } from './BotHome';

const BotEditor = lazyPart(async () => ({
  default: (await import('@/bots/editor/BotEditor')).BotEditor,
}));

/** The editor of a bot, or the home of all of them while none is chosen. */
export function BotEditorLoader({ botId }: { botId: string | null }) {
  const userId = useAuthStore(({ user }) => user?.id);
  if (userId === undefined) return null;
  if (!botId) return <BotHome key={userId} userId={userId} />;
  return <OpenedBot key={`${userId} ${botId}`} userId={userId} botId={botId} />;
}

function OpenedBot({ userId, botId }: { userId: number; botId: string }) {
  useLanguage();
  const { data, error, failureReason, isFetchedAfterMount, fetchStatus, refetch } = useQuery({
    queryKey: botKeys.detail(userId, botId),
    queryFn: ({ signal }) => botsApi.detail(botId, signal),
    // Whoever builds on an old draft could not save.
    refetchOnMount: 'always',
  });
  // Once somebody works in the editor, no later answer may take it away: it holds what is not saved.
  const [isOpen, setOpen] = useState(false);
  const failure = error ?? failureReason;
  const isGone = isApiError(failure) && failure.status === 404;
  // Without a connection the next try waits for one.
  const isRead = isFetchedAfterMount || fetchStatus === 'paused';
  if (!isOpen && isRead && data !== undefined && !isGone) setOpen(true);
  if (!isOpen && !isRead) return <RouteFallback label={translate('Opening bot…')} />;
  if (!isOpen || data === undefined) {
    return (
      <EmptyState
        role="alert"
        className="flex-1"
        icon={<BotIcon />}
        title={botErrorText(failure)}
        action={
          <Button
            variant="secondary"
            loading={fetchStatus === 'fetching'}
            onClick={() => refetch()}
          >
            {translate('Retry')}
          </Button>
        }
      />
    );
  }
  return (
    <BotEditor initialBot={data} meanwhile={<RouteFallback label={translate('Opening bot…')} />} />
  );
}
