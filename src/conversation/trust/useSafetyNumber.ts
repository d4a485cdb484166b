import { useEffect, useState } from 'react';
import {
  computeSafetyNumber,
  type SafetyNumber,
  type SafetyNumberParty,
} from '@/crypto/verification/safetyNumber';

/** The number for the two parties, once it is computed; null when a party is unknown or malformed. */
export function useSafetyNumber(mine: SafetyNumberParty | null, peer: SafetyNumberParty | null) {
  const inputs = mine && peer && JSON.stringify([mine, peer]);
  const [result, setResult] = useState<{ inputs: string; code: SafetyNumber | null } | null>(null);

  useEffect(() => {
    if (!inputs) return;
    let isCurrent = true;
    const [own, other]: [SafetyNumberParty, SafetyNumberParty] = JSON.parse(inputs);
    computeSafetyNumber(own, other)
      .catch(() => null)
      .then((code) => {
        if (isCurrent) setResult({ inputs, code });
      });
    return () => {
      isCurrent = false;
    };
  }, [inputs]);

  const isReady = inputs === null || result?.inputs === inputs;
  return { code: (isReady && inputs && result?.code) || null, computing: !isReady };
}
