/*
 * Loads Turnstile, renders its widget into a div and passes the token up through onToken, or null
 * once it has expired or failed. A widget lives as long as one run of the effect: a changed
 * siteKey, action or onToken removes it and renders another, so the parent should pass a stable
 * onToken.
 */
import { useEffect, useRef, useState } from 'react';
import { AlertAction, FormAlert } from '@/account/entrance/FormAlert';
import { translate, useLanguage } from '@/i18n/translate';
import { type HumanCheckAction, loadTurnstile } from './turnstile';

interface TurnstileWidgetProps {
  /** Without one the server asks for no check. */
  siteKey: string | null;
  action: HumanCheckAction;
  /** Null when the token has expired or there is none. */
  onToken: (token: string | null) => void;
}

export function TurnstileWidget({ siteKey, action, onToken }: TurnstileWidgetProps) {
  useLanguage();
  const container = useRef<HTMLDivElement>(null);
  // Also steers the effect: true swaps the container for the alert, and the button that sets it
  // back to false brings the container back and loads again.
  const [hasFailed, setFailed] = useState(false);

  useEffect(() => {
    if (!siteKey || hasFailed) return;
    let isMounted = true;
    let remove = () => {};
    const withoutToken = () => onToken(null);
    loadTurnstile().then(
      (turnstile) => {
        // The script may arrive after the cleanup has run; a widget rendered then would never be
        // removed.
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
      },
      () => {
        if (!isMounted) return;
        withoutToken();
        setFailed(true);
      },
    );
    return () => {
      isMounted = false;
      try {
        remove();
      } catch {
        // The provider may have removed it already.
      }
    };
  }, [siteKey, action, onToken, hasFailed]);

  if (!siteKey) return null;
  if (hasFailed) {
    return (
      <FormAlert
        message={translate('Turnstile failed to load')}
        action={<AlertAction label={translate('Try again')} onPress={() => setFailed(false)} />}
      />
    );
  }
  return <div ref={container} className="flex min-h-[65px] justify-center" />;
}
