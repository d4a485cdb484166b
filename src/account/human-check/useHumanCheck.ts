import { useEffect, useState } from 'react';
import { getSignupConfig } from '@/account/accountApi';

export interface HumanCheck {
  /** Null when the server asks for no check. */
  siteKey: string | null;
  token: string | null;
  setToken: (token: string | null) => void;
  isMissing: boolean;
  /** Changes when the widget has to start over. */
  round: number;
  /** A token serves once: whoever tries again needs another. */
  renew: () => void;
}

export function useHumanCheck(): HumanCheck {
  const [siteKey, setSiteKey] = useState<string | null>(null);
  const [token, setToken] = useState<string | null>(null);
  const [round, setRound] = useState(0);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a question that failed is asked again each round
  useEffect(() => {
    if (siteKey !== null) return;
    let isMounted = true;
    getSignupConfig().then(
      (config) => isMounted && setSiteKey(config.turnstileSiteKey || null),
      // The server itself refuses whoever needed the check.
      () => undefined,
    );
    return () => {
      isMounted = false;
    };
  }, [siteKey, round]);

  return {
    siteKey,
    token,
    setToken,
    isMissing: siteKey !== null && token === null,
    round,
    renew: () => {
      setToken(null);
      setRound(round + 1);
    },
  };
}
