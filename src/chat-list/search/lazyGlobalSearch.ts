/*
 * Lets the search dialog's code load by dynamic import through lazyPart.
 */
import { lazyPart } from '@/ui/overlays/lazyPart';

export const GlobalSearch = lazyPart(async () => ({
  default: (await import('./GlobalSearchDialog')).GlobalSearchDialog,
}));
