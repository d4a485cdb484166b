import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { isApiError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import { describeConversation } from '@/conversation/header/describeConversation';
import { isPositiveId } from '@/lib/ids';
import { summaryToDetailPlaceholder, useDialogDetail } from '@/messaging/dialogs/dialogHooks';
import { dialogsQuery } from '@/messaging/dialogs/dialogsQuery';
import { isLeftHere } from '@/messaging/dialogs/ownDepartures';
import type { BackToChats } from '@/messaging/dialogs/useBackToChats';
import { toast } from '@/ui/overlays/toast';

/** What is known of a conversation. Whoever may not read it any more is led out with a word why. */
export function useOpenConversation(dialogId: number, { leave, isLeaving }: BackToChats) {
  const reading = useDialogDetail(dialogId);
  const { data, isFetching, refetch } = reading;
  const error = readFailure(reading);
  // What the list knows stays when the details cannot be read; otherwise its changes are none of this screen's.
  const { data: summary } = useQuery({
    ...dialogsQuery(),
    select: (dialogs) =>
      data === undefined ? dialogs.find((dialog) => dialog.dialogId === dialogId) : undefined,
  });
  const { data: contactName } = useQuery({
    ...dialogsQuery(),
    select: (dialogs) =>
      dialogs.find((dialog) => dialog.dialogId === dialogId)?.participant?.contactName ?? null,
  });
  const detail = data ?? (summary && summaryToDetailPlaceholder(summary));
  const isLoading = detail === undefined && isPositiveId(dialogId);

  const refusal = isApiError(error) ? error.status : null;
  useEffect(() => {
    // An address that names no conversation is like one that is gone.
    const status = isPositiveId(dialogId) ? refusal : 404;
    if ((status !== 403 && status !== 404) || isLeaving()) return;
    if (isLeftHere(dialogId)) {
      leave();
      return;
    }
    if (status === 403) toast.info('You can’t open this conversation', 'You are not part of it.');
    else toast.info('This conversation is no longer there', 'It may have been deleted.');
    leave();
  }, [dialogId, refusal, leave, isLeaving]);

  return {
    detail,
    facts: describeConversation(detail, isLoading, contactName),
    isLoading,
    error: isLoading && !isFetching ? error : null,
    retry: refetch,
  };
}
