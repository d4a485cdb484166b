import { useEffect } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { createSavedMessages } from '@/messaging/api/dialogs';
import { toast } from '@/ui/overlays/toast';

/** `?reminders=1` leads to the reminders, which stand in Saved Messages, whatever their number is. */
export function useReminderLink(isListOpen: boolean): void {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const isAsked = isListOpen && query.get('reminders') === '1';
  useEffect(() => {
    if (!isAsked) return;
    let isGone = false;
    createSavedMessages().then(
      ({ dialogId }) => {
        if (!isGone) navigate(`/chat/${dialogId}?tab=reminders`, { replace: true });
      },
      () => {
        if (isGone) return;
        toast.error('Could not open Osmire Assistant.');
        // With its address still there, the same link would lead nowhere.
        navigate('/chat', { replace: true });
      },
    );
    return () => {
      isGone = true;
    };
  }, [isAsked, navigate]);
}
