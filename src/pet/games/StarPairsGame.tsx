/*
 * Plays a memory game on a board whose rules live in pairs: this component holds the board, passes
 * taps to turnCard and draws what comes back. When two cards do not match, an effect leaves them
 * up for a moment and then turns them back. During that wait, and once the board is won or lost,
 * the cards are closed to taps. The restart deals a new board.
 */
import './starPairs.css';
import { useEffect, useState } from 'react';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { translateMeaning } from '@/pet/meaning';
import { pressable } from '@/pet/pressable';
import { Count, GameFrame, type GameProps } from './GameFrame';
import { type Face, faceNames, faces, Mark } from './marks';
import {
  arePairsFound,
  arePairsLost,
  dealPairs,
  isTurningBack,
  MOST_MOVES,
  PAIRS,
  turnBack,
  turnCard,
} from './pairs';

const LOOK_MS = 700;

export function StarPairsGame({ onWin, onClose }: GameProps) {
  const [board, setBoard] = useState(dealPairs);
  const isWon = arePairsFound(board);
  // The last move can be a miss, and the loss then shows only after the cards have turned back, so
  // the player still sees them.
  const isLost = arePairsLost(board);
  const isBusy = isTurningBack(board);

  useEffect(() => {
    if (!isBusy) return;
    // turnBack is given to setBoard as an updater and so works on the board of that moment.
    const timer = setTimeout(() => setBoard(turnBack), LOOK_MS);
    // Runs when the component goes or isBusy changes. A restart during the wait clears isBusy, so
    // the old timer cannot touch the new board.
    return () => clearTimeout(timer);
  }, [isBusy]);

  function turn(place: number) {
    // The next board is worked out here rather than in an updater, so that the win can be checked
    // on it straight away.
    const next = turnCard(board, place);
    setBoard(next);
    if (arePairsFound(next)) onWin();
  }

  function describe(face: Face, place: number, isUp: boolean, isMatched: boolean): string {
    // The face must not be named while the card is down, or a screen reader would give it away.
    if (!isUp) return translate('Card {0}: face down', [place + 1]);
    const name = translate(faceNames[face]);
    return translate(isMatched ? 'Card {0}: {1}, matched' : 'Card {0}: {1}', [place + 1, name]);
  }

  return (
    <GameFrame
      words={{
        eyebrow: translate('A LITTLE BRAIN SPARK'),
        title: translate('Star Pairs'),
        close: translate('Close Star Pairs'),
        rules: translate('Find the 3 matching pairs in 8 moves. No timer. Take your time.'),
        restart: translateMeaning('New board', text('New cards')),
        won: translate('All paired up! Zubi is proud of you.'),
      }}
      score={[
        <Count key="pairs" value={board.matched.length / 2} of={translate('{0} pairs', [PAIRS])} />,
        <Count key="moves" value={board.moves} of={translate('{0} moves', [MOST_MOVES])} />,
      ]}
      hint={
        isLost
          ? translate('So close! Try a fresh board. You’ve got this.')
          : translate('Flip two cards. Remember where the little stars hide.')
      }
      isWon={isWon}
      onRestart={() => setBoard(dealPairs())}
      onClose={onClose}
    >
      <div className="pairs">
        {board.cards.map((face, place) => {
          // matched and open hold places, not faces. This is also why the score halves matched: 4
          // places are 2 pairs.
          const isMatched = board.matched.includes(place);
          const isUp = isMatched || board.open.includes(place);
          return (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: a card is its place
              key={place}
              type="button"
              className="pair"
              data-up={isUp || undefined}
              data-matched={isMatched || undefined}
              aria-label={describe(face, place, isUp, isMatched)}
              {...pressable(isBusy || isWon || isLost || isUp, () => turn(place))}
            >
              {isUp ? <Mark>{faces[face]}</Mark> : '✦'}
            </button>
          );
        })}
      </div>
    </GameFrame>
  );
}
