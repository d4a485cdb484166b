import { useCallback, useEffect, useRef } from 'react';
import { useNavigate } from 'react-router';
import { useDmTransitionStore } from './dmTransitionStore';

/** How long the page takes to slide off the list on a phone. */
const EXIT_MS = 180;

export function useBackToChats(): () => void {
  const navigate = useNavigate();
  const timer = useRef<ReturnType<typeof setTimeout> | undefined>(undefined);
  useEffect(
    () => () => {
      if (timer.current === undefined) return;
      // Another way out was faster: what it opens must not stay off the screen.
      clearTimeout(timer.current);
      useDmTransitionStore.getState().reset();
    },
    [],
  );
  return useCallback(() => {
    useDmTransitionStore.getState().setExiting(true);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      timer.current = undefined;
      navigate('/chat');
    }, EXIT_MS);
  }, [navigate]);
}
