/*
 * Wraps the menu so that its module is imported on demand.
 */
import { lazyPart } from '@/ui/overlays/lazyPart';

export const MessageMenu = lazyPart(async () => ({
  default: (await import('./MessageMenu')).MessageMenu,
}));
