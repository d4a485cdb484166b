/*
 * Wraps a dynamic import of the search bar, its named export given as `default`.
 */
import { lazyPart } from '@/ui/overlays/lazyPart';

export const ConversationSearch = lazyPart(async () => ({
  default: (await import('./ConversationSearchBar')).ConversationSearchBar,
}));
