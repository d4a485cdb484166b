import { create } from 'zustand';

/** How to make each of them small, where that is possible. */
const useCovers = create(() => ({ covers: [] as readonly (() => void)[] }));

/**
 * For what lies over the whole app, such as a call. Until the returned function is called, nobody sees what is behind:
 * messages stay unread there, and nothing begins to play.
 */
export function coverPage(stepAside: () => void): () => void {
  useCovers.setState(({ covers }) => ({ covers: [...covers, stepAside] }));
  return () => {
    useCovers.setState(({ covers }) => ({ covers: covers.filter((each) => each !== stepAside) }));
  };
}

export const isPageCovered = () => useCovers.getState().covers.length > 0;
export const usePageCovered = () => useCovers(({ covers }) => covers.length > 0);

/** For news that lead to a conversation: a room goes on in its small bar then. */
export function uncoverPage(): void {
  for (const stepAside of useCovers.getState().covers) stepAside();
}
