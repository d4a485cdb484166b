import { lazy } from 'react';
import { toast } from './toast';

/** After a moment: the first requests of a new connection still fail. */
const SETTLE = 1000;

async function loadPatiently<Part>(load: () => Promise<Part>): Promise<Part> {
  for (;;) {
    try {
      return await load();
    } catch (error) {
      if (navigator.onLine) throw error;
      toast.error('This page could not be loaded', 'Check your connection and try again.');
      await new Promise((resolve) => window.addEventListener('online', resolve, { once: true }));
      await new Promise((resolve) => setTimeout(resolve, SETTLE));
    }
  }
}

/**
 * A part of a screen whose code is fetched when it is first shown. Without a connection it comes later, and the screen
 * around it stays: `lazy` alone would put an error in the place of a whole conversation.
 */
export const lazyPart: typeof lazy = (load) => lazy(() => loadPatiently(load));
