/*
 * Derives the open place of the hub from the address, while the message a memory starts from stays
 * in local state. Moving about keeps that seed; opening from outside or closing clears it.
 */
import { useCallback, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { MemorySeed } from '@/tools/together/memories/SharedMemoryForm';
import {
  readTogetherPlace,
  type TogetherPlace,
  writeTogetherPlace,
} from '@/tools/together/togetherPlace';

export interface TogetherAddress {
  place: TogetherPlace | null;
  seed: MemorySeed | null;
  /** From outside: what was begun with a message is forgotten. */
  open: (place: TogetherPlace) => void;
  navigate: (place: TogetherPlace) => void;
  proposeMemory: (messageId: number, text: string) => void;
  close: () => void;
}

/** The hub of Together is opened by the address, with one step back for each of its places. */
export function useTogetherAddress(dialogId: number): TogetherAddress {
  const [parameters, setParameters] = useSearchParams();
  // The conversation is stored along with the seed, so after a switch to another one the old seed
  // is not handed out.
  const [seed, setSeed] = useState<(MemorySeed & { dialogId: number }) | null>(null);
  const navigate = useCallback(
    (place: TogetherPlace) => setParameters((current) => writeTogetherPlace(current, place)),
    [setParameters],
  );
  const proposeMemory = useCallback(
    (messageId: number, text: string) => {
      setSeed({ dialogId, messageId, text });
      // This must be `navigate` and not `open`, which would clear the seed just set.
      navigate({ kind: 'memory', creating: true });
    },
    [dialogId, navigate],
  );
  return {
    place: readTogetherPlace(parameters),
    seed: seed?.dialogId === dialogId ? seed : null,
    open: (place) => {
      setSeed(null);
      navigate(place);
    },
    navigate,
    proposeMemory,
    close: () => {
      setSeed(null);
      // Closing replaces the current entry of the history, so a step back does not return to the
      // place just closed.
      setParameters((current) => writeTogetherPlace(current, null), { replace: true });
    },
  };
}
