import { useEffect, useState } from 'react';
import { copyText } from '@/ui/overlays/copyText';

const CONFIRMED_MS = 2000;

/** `isCopied` for the two seconds in which the button says so. Takes English texts for its notices. */
export function useCopyText(success: string, failure: string) {
  const [copies, setCopies] = useState(0);
  const [isCopied, setCopied] = useState(false);
  // Each copy starts the two seconds anew.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), CONFIRMED_MS);
    return () => clearTimeout(timer);
  }, [isCopied, copies]);

  async function copy(words: string): Promise<void> {
    if (!(await copyText(words, success, failure))) return;
    setCopied(true);
    setCopies((count) => count + 1);
  }
  return { isCopied, copy };
}
