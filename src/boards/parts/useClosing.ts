import { useEffect, useState } from 'react';
import { EXIT_MS } from '@/ui/overlays/Dialog';

/** For a dialog that its owner takes away when it closes: it leaves the screen first. */
export function useClosing(onClosed: () => void) {
  const [isOpen, setOpen] = useState(true);
  useEffect(() => {
    if (isOpen) return;
    const timer = setTimeout(onClosed, EXIT_MS);
    return () => clearTimeout(timer);
  }, [isOpen, onClosed]);
  return { isOpen, close: () => setOpen(false) };
}
