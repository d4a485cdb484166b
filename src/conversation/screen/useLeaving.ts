import { useCallback, useEffect, useRef } from 'react';
import { useNavigate } from 'react-router';
import { useDmTransitionStore } from '@/messaging/dialogs/dmTransitionStore';
import { useBackHandler } from '@/page/useBackHandler';

const EXIT_MS = 180;
/** Below everything that can be open inside the conversation. */
const BACK_PRIORITY = 50;

/** The way back to the list, which every kind of "back" takes. */
export function useLeaving(dialogId: number) {
  const navigate = useNavigate();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const leave = useCallback(() => {
    if (timer.current !== undefined) return;
    useDmTransitionStore.getState().setExiting(true);
    timer.current = setTimeout(() => {
      timer.current = undefined;
      const { pathname } = location;
      navigate('/chat', { replace: true });
      // Who has something unsaved here is asked first, and may stay.
      if (location.pathname === pathname) useDmTransitionStore.getState().setExiting(false);
    }, EXIT_MS);
  }, [navigate]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever opens another one meanwhile stays there
  useEffect(
    () => () => {
      if (timer.current === undefined) return;
      clearTimeout(timer.current);
      timer.current = undefined;
      useDmTransitionStore.getState().setExiting(false);
    },
    [dialogId],
  );

  useBackHandler(true, leave, BACK_PRIORITY);
  const isLeaving = useCallback(() => timer.current !== undefined, []);
  return { leave, isLeaving };
}
