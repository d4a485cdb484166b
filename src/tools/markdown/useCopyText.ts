import { useEffect, useState } from 'react';
import { copyText } from '@/ui/overlays/copyText';

/** `isCopied` for as long as the button says so, in milliseconds. Takes English texts for its notices. */
export function useCopyText(success: string, failure: string, shownFor = 2000) {
  const [copies, setCopies] = useState(0);
  const [isCopied, setCopied] = useState(false);
  // Each copy starts the time anew.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), shownFor);
    return () => clearTimeout(timer);
  }, [isCopied, copies, shownFor]);

  async function copy(words: string): Promise<void> {
    if (!(await copyText(words, success, failure))) return;
    setCopied(true);
    setCopies((count) => count + 1);
  }
  return { isCopied, copy };
}
