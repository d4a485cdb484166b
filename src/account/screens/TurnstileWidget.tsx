import { useEffect, useRef } from 'react';
import { type HumanCheckAction, loadTurnstile } from '../turnstile';

export interface TurnstileWidgetProps {
  /** Without one the server asks for no check. */
  siteKey: string | null;
  action: HumanCheckAction;
  /** Null when the token has expired or there is none. */
  onToken: (token: string | null) => void;
}

export function TurnstileWidget({ siteKey, action, onToken }: TurnstileWidgetProps) {
  const container = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!siteKey) return;
    let isMounted = true;
    let remove = () => {};
    const withoutToken = () => onToken(null);
    loadTurnstile().then((turnstile) => {
      if (!isMounted || container.current === null) return;
      const widget = turnstile.render(container.current, {
        sitekey: siteKey,
        action,
        callback: onToken,
        'expired-callback': withoutToken,
        'error-callback': withoutToken,
        theme: 'auto',
      });
      remove = () => turnstile.remove(widget);
    }, withoutToken);
    return () => {
      isMounted = false;
      try {
        remove();
      } catch {
        // The provider may have removed it already.
      }
    };
  }, [siteKey, action, onToken]);

  return siteKey ? <div ref={container} className="flex min-h-[65px] justify-center" /> : null;
}
