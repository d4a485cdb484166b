import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation } from 'react-router';

/** For what the list lays over everything: a notification leads past it to a conversation, which it would hide. */
export function useWhenConversationOpens(run: () => void): void {
  const { pathname } = useLocation();
  const shown = useRef(pathname);
  const onOpen = useEffectEvent(run);
  useEffect(() => {
    if (pathname === shown.current) return;
    shown.current = pathname;
    if (/^\/chat\/\d/.test(pathname)) onOpen();
  }, [pathname]);
}
