/*
 * Computes the safety number in an effect and withholds any result that belongs to earlier keys.
 * Both parties are written into one JSON string, which is the effect's dependency and also the
 * label on the stored result.
 */
import { useEffect, useState } from 'react';
import type { PublicIdentity } from '@/crypto/protocol/publicIdentity';
import {
  computeSafetyNumber,
  type SafetyNumber,
  type SafetyNumberParty,
} from '@/crypto/protocol/safetyNumber';

function partyOf(userId: number, identity: PublicIdentity): SafetyNumberParty {
  const { p256, mlKem, signing } = identity;
  return {
    userId,
    p256PublicKeyB64: p256,
    signingPublicKeyB64: signing,
    mlKem768PublicKeyB64: mlKem,
  };
}

/** The number for two people, once it is computed; null while one of them or their keys are unknown. */
export function useSafetyNumber(
  myUserId: number | undefined,
  mine: PublicIdentity | null,
  peerUserId: number,
  peers: PublicIdentity | null,
) {
  const isKnown = myUserId && mine && peers;
  // A string is compared by value, so new objects with the same keys start no new computation.
  const inputs = isKnown && JSON.stringify([partyOf(myUserId, mine), partyOf(peerUserId, peers)]);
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

  // After a change from A to B the stored result is still labelled A, so the code is null and
  // computing is true until B arrives. A failed computation is stored as null and ends the wait.
  const isReady = !inputs || result?.inputs === inputs;
  return { code: (isReady && inputs && result?.code) || null, computing: !isReady };
}
