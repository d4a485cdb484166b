import { useEffect, useRef, useState } from 'react';
import { createGoogleCodeClient, type GoogleCodeClient } from './googleIdentity';

/**
 * Gets Google's popup ready, which browsers only open at the press itself. The function gives null as long as it is not;
 * Google's script may have failed to load, and is fetched anew for the next press.
 */
export function useGoogleCodeClient(clientId: string | null): () => GoogleCodeClient | null {
  const [preparation, setPreparation] = useState(0);
  const codeClient = useRef<GoogleCodeClient | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new preparation begins anew
  useEffect(() => {
    if (!clientId) return;
    let isCurrent = true;
    createGoogleCodeClient(clientId).then(
      (client) => {
        if (isCurrent) codeClient.current = client;
      },
      () => undefined,
    );
    return () => {
      isCurrent = false;
      codeClient.current = null;
    };
  }, [clientId, preparation]);
  return () => {
    if (codeClient.current === null) setPreparation((before) => before + 1);
    return codeClient.current;
  };
}
