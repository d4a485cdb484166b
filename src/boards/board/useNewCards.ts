import { create } from 'zustand';
import { useKeptWords } from '@/messaging/drafts/keptWords';
import type { RunBoardOperation } from '@/tools/boards/useBoardOperations';

interface NewCard {
  id: string;
  title: string;
}

/** Those that are being saved, or wait for the one before. All others have failed, here or in an earlier page. */
const useUnderWay = create<readonly NewCard['id'][]>()(() => []);

const read = (kept: string): NewCard[] => (kept === '' ? [] : JSON.parse(kept));
const write = (cards: readonly NewCard[]) => (cards.length === 0 ? '' : JSON.stringify(cards));

/** The names that somebody has finished for cards of a list, until they are on the board. */
export function useNewCards(listId: string, runInTurn: RunBoardOperation) {
  const [kept, keep] = useKeptWords(`new cards ${listId}`);
  const underWay = useUnderWay();
  const drop = (id: string) => keep((now) => write(read(now).filter((card) => card.id !== id)));

  async function save({ id, title }: NewCard): Promise<void> {
    useUnderWay.setState([...useUnderWay.getState(), id], true);
    if (await runInTurn({ type: 'addCard', listId, title })) drop(id);
    useUnderWay.setState(
      useUnderWay.getState().filter((other) => other !== id),
      true,
    );
  }

  return {
    newCards: read(kept).map((card) => ({ ...card, isUnderWay: underWay.includes(card.id) })),
    save,
    drop,
    add(title: string) {
      const card = { id: crypto.randomUUID(), title };
      keep((now) => write([...read(now), card]));
      void save(card);
    },
  };
}
