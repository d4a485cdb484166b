import { useEffect } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { queryClient } from '@/api/queryClient';
import { queryKeys } from '@/api/queryKeys';
import { createSavedMessages } from '@/messaging/api/dialogs';
import { toast } from '@/ui/overlays/toast';

/** The list knows it also without a network, and at once on a slow line. */
async function findSavedMessages(): Promise<{ dialogId: number }> {
  const dialogs = queryClient.getQueryData(queryKeys.dialogs);
  return dialogs?.find(({ savedMessages }) => savedMessages) ?? createSavedMessages();
}

/** `?reminders=1` leads to the reminders, which stand in Saved Messages, whatever their number is. */
export function useReminderLink(isListOpen: boolean): void {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const isAsked = isListOpen && query.get('reminders') === '1';
  useEffect(() => {
    if (!isAsked) return;
    let isGone = false;
    findSavedMessages().then(
      ({ dialogId }) => {
        if (!isGone) navigate(`/chat/${dialogId}?tab=reminders`, { replace: true });
      },
      () => {
        if (!isGone) toast.error('Could not open Osmire Assistant.');
      },
    );
    return () => {
      isGone = true;
    };
  }, [isAsked, navigate]);
}
