/*
 * Has the player tap five stars in their order and draws the line between those already lit. The
 * whole state is one number, lit: the stars before it are lit, and it is itself the place of the
 * next star. A tap in order raises it, a wrong one sets it to 0, and reaching the number of stars
 * is the win.
 */
import './starPath.css';
import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { figure } from '@/pet/figure';
import { pressable } from '@/pet/pressable';
import { Count, GameFrame, type GameProps } from './GameFrame';
import { faces, Mark } from './marks';

/** In the order of the path, in percent of the field. */
const stars = [
  [50, 15],
  [20, 36],
  [80, 42],
  [28, 80],
  [74, 82],
] as const;

export function StarPathGame({ onWin, onClose }: GameProps) {
  const [lit, setLit] = useState(0);
  const isWon = lit === stars.length;

  function tap(place: number) {
    // With lit at 2, place 2 (the star labelled 3) gives 3, and any other place gives 0. A star
    // that is already lit counts as wrong too. A wrong tap on star 1 puts the path out without
    // lighting it, so it has to be tapped again.
    const next = place === lit ? lit + 1 : 0;
    setLit(next);
    if (next === stars.length) onWin();
  }

  // The line and the buttons share the same percentages: the viewBox is 100 by 100 and stretches
  // to its box. Joining the points turns each into "x,y", so two lit stars give "50,15 20,36", as
  // a polyline expects.
  return (
    <GameFrame
      words={{
        eyebrow: translate('A LITTLE CONSTELLATION'),
        title: translate('Star Path'),
        close: translate('Close Star Path'),
        rules: translate('Tap the stars from 1 to {0}. A wrong star sends you back to 1.', [
          stars.length,
        ]),
        restart: translate('Reset path'),
        won: translate('The constellation remembers you.'),
      }}
      score={[
        <Count key="stars" value={lit} of={translate('{0} stars', [stars.length])} />,
        isWon ? translate('Path complete') : translate('Next: {0}', [lit + 1]),
      ]}
      hint={
        lit === 0
          ? translate('Begin at star 1, then follow the sky.')
          : translate('Keep going. The path is kind.')
      }
      isWon={isWon}
      onRestart={() => setLit(0)}
      onClose={onClose}
    >
      <div className="game-field path">
        <svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
          <polyline points={stars.slice(0, lit).join(' ')} />
        </svg>
        {stars.map(([x, y], place) => {
          const isLit = place < lit;
          // At the win lit is 5, which is no star's place, so none is marked as next.
          return (
            <button
              key={x}
              type="button"
              className="path-star"
              style={{ left: `${x}%`, top: `${y}%` }}
              data-lit={isLit || undefined}
              data-next={place === lit || undefined}
              aria-label={translate('Star {0}{1}', [place + 1, isLit ? translate(': lit') : ''])}
              {...pressable(isWon, () => tap(place))}
            >
              <Mark>{faces.star}</Mark>
              <b>{figure(place + 1)}</b>
            </button>
          );
        })}
      </div>
    </GameFrame>
  );
}
