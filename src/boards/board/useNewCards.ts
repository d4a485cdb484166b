import { useEffect } from 'react';
import { create } from 'zustand';
import type { Board, BoardCard } from '@/contract/boards';
import { keptWords, useKeptWords } from '@/messaging/drafts/keptWords';
import { toast } from '@/ui/overlays/toast';
import type { BoardActions } from './boardActions';

interface NewCard {
  id: string;
  title: string;
  /** The cards of this title that were on the board before, or came there for another new one. */
  namesakes?: readonly string[];
}

/** Those that are being saved, or wait for the one before. All others have failed, here or in an earlier page. */
const useUnderWay = create<readonly NewCard['id'][]>()(() => []);

const read = (kept: string): NewCard[] => (kept === '' ? [] : JSON.parse(kept));
const write = (cards: readonly NewCard[]) => (cards.length === 0 ? '' : JSON.stringify(cards));

const namesakesOf = (title: string, { cards }: Board) =>
  cards.filter((card) => card.title === title).map(({ id }) => id);

/** The names that somebody has finished for cards of a list, until they are on the board. */
export function useNewCards(listId: string, { runInTurn, readBoard, isHidden }: BoardActions) {
  const field = `new cards ${listId}`;
  const [kept, keep] = useKeptWords(field);
  const underWay = useUnderWay();
  const drop = (id: string) => keep((now) => write(read(now).filter((card) => card.id !== id)));

  const findOnBoard = ({ title, namesakes }: NewCard, { cards }: Board) =>
    cards.find(
      (card) =>
        card.listId === listId && card.title === title && namesakes?.includes(card.id) === false,
    );

  /** It is on the board, where another new one of its title must not take it for its own. */
  function settle(id: string, board: Board): BoardCard | undefined {
    const card = read(keptWords(field)).find((each) => each.id === id);
    const saved = card && findOnBoard(card, board);
    drop(id);
    if (saved === undefined) return undefined;
    const name = (other: NewCard) =>
      other.title === saved.title
        ? { ...other, namesakes: [...(other.namesakes ?? []), saved.id] }
        : other;
    keep((now) => write(read(now).map(name)));
    return saved;
  }

  // The page may have been closed after the server had saved one, and before it could say so.
  useEffect(() => {
    const board = readBoard();
    const arrived = read(kept).find(
      (card) => !underWay.includes(card.id) && findOnBoard(card, board) !== undefined,
    );
    if (arrived) settle(arrived.id, board);
  });

  async function save({ id, title }: NewCard): Promise<void> {
    useUnderWay.setState([...useUnderWay.getState(), id], true);
    const board = await runInTurn({ type: 'addCard', listId, title });
    const saved = board && settle(id, board);
    if (saved && isHidden(saved)) toast.info('The new card is there, but your filter hides it.');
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
      const card = { id: crypto.randomUUID(), title, namesakes: namesakesOf(title, readBoard()) };
      keep((now) => write([...read(now), card]));
      void save(card);
    },
  };
}
