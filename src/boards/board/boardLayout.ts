import { safeStorage } from '@/lib/storage';

/** `board`: the lists side by side. `stacked`: each as long as its cards, in a grid. */
export type BoardLayout = 'board' | 'stacked';

const KEY = 'osmire.boards.view';

export const readBoardLayout = (): BoardLayout =>
  safeStorage.get(KEY) === 'stacked' ? 'stacked' : 'board';

export const writeBoardLayout = (layout: BoardLayout) => safeStorage.set(KEY, layout);
