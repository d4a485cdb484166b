/*
 * Copies a transcript to the clipboard and holds a flag for 1600 ms afterwards; a failure shows a
 * toast instead.
 */
import { useEffect, useState } from 'react';
import { toast } from '@/ui/overlays/toast';

const CONFIRMED_MS = 1600;

/** `isCopied` for as long as the button says so. */
export function useCopied() {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), CONFIRMED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function copy(transcript: string): Promise<void> {
    try {
      await navigator.clipboard.writeText(transcript);
      // A second copy while the flag is up changes no state, so the running timer is not
      // restarted.
      setCopied(true);
    } catch {
      toast.error('Could not copy transcript');
    }
  }
  return { isCopied, copy };
}
