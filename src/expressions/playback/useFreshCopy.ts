import { useEffect, useRef, useState } from 'react';

/**
 * Browsers keep one clock for all pictures with the same address, so that a new element goes on where the others are.
 * Each replay therefore gets a copy with an address of its own. Until the first replay there is none.
 */
export function useFreshCopy(url: string, replay: number): string | undefined {
  const [copy, setCopy] = useState<{ of: string; url: string } | null>(null);
  const latest = useRef<string | null>(null);

  useEffect(() => {
    if (replay === 0) return;
    const gone = new AbortController();
    const makeCopy = async () => {
      const response = await fetch(url, { signal: gone.signal });
      const art = await response.blob();
      if (!response.ok || gone.signal.aborted) return;
      if (latest.current !== null) URL.revokeObjectURL(latest.current);
      latest.current = URL.createObjectURL(art);
      setCopy({ of: url, url: latest.current });
    };
    // Without a copy the picture just goes on.
    makeCopy().catch(() => undefined);
    return () => gone.abort();
  }, [url, replay]);

  useEffect(
    () => () => {
      if (latest.current !== null) URL.revokeObjectURL(latest.current);
    },
    [],
  );
  return copy?.of === url ? copy.url : undefined;
}
