import { useEffect, useState } from 'react';
import { useLatest } from '@/ui/useLatest';
import { EXIT_MS } from './Dialog';

/** For a dialog that its owner takes away when it closes: it leaves the screen first. */
export function useClosing(onClosed: () => void) {
  const [isOpen, setOpen] = useState(true);
  const end = useLatest(onClosed);
  useEffect(() => {
    if (isOpen) return;
    const timer = setTimeout(end, EXIT_MS);
    return () => clearTimeout(timer);
  }, [isOpen, end]);
  return { isOpen, close: () => setOpen(false) };
}
