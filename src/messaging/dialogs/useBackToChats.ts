import { useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useDmTransitionStore } from './dmTransitionStore';

/** How long the open screen takes to slide off the list on a phone. */
const EXIT_MS = 180;

export interface BackToChats {
  leave: () => void;
  isLeaving: () => boolean;
}

/** The way from an open screen back to the list. */
export function useBackToChats(): BackToChats {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);

  const shown = useRef('');
  useLayoutEffect(() => {
    shown.current = pathname;
    return () => {
      shown.current = '';
    };
  }, [pathname]);

  const leave = useCallback(() => {
    // Who calls it after an answer of the server may be elsewhere by then.
    if (timer.current !== undefined || shown.current !== pathname) return;
    useDmTransitionStore.getState().setExiting(true);
    timer.current = setTimeout(() => {
      timer.current = undefined;
      const { pathname: left } = location;
      navigate('/chat', { replace: true });
      // Who has something unsaved here is asked first, and may stay.
      if (location.pathname === left) useDmTransitionStore.getState().setExiting(false);
    }, EXIT_MS);
  }, [navigate, pathname]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever opens something else meanwhile stays there
  useEffect(
    () => () => {
      if (timer.current === undefined) return;
      clearTimeout(timer.current);
      timer.current = undefined;
      useDmTransitionStore.getState().setExiting(false);
    },
    [pathname],
  );

  const isLeaving = useCallback(() => timer.current !== undefined, []);
  return { leave, isLeaving };
}
