/*
 * Draws six drifting motes in a meadow, of which the player has to catch four, in whatever order.
 * The caught places are the one piece of state; the count, the win and the look of each button all
 * follow from it. A tap goes through pressable to take, which adds the mote and reports the win. A
 * restart empties the list, which also undoes the win.
 */
import './moonMotes.css';
import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { figure } from '@/pet/figure';
import { pressable } from '@/pet/pressable';
import { Count, GameFrame, type GameProps } from './GameFrame';
import { Mark, Orb } from './marks';

const NEEDED = 4;
/** Where they drift, in percent of the field. */
const motes = [
  [18, 30],
  [48, 20],
  [80, 32],
  [26, 72],
  [56, 62],
  [84, 76],
] as const;

export function MoonMotesGame({ onWin, onClose }: GameProps) {
  const [caught, setCaught] = useState<readonly number[]>([]);
  const isWon = caught.length >= NEEDED;

  function take(mote: number) {
    setCaught([...caught, mote]);
    // caught is still the list of this render, without the new mote, hence the + 1: at the fourth
    // catch 3 + 1 equals 4. Matching exactly keeps onWin to that one tap.
    if (caught.length + 1 === NEEDED) onWin();
  }

  return (
    <GameFrame
      words={{
        eyebrow: translate('A LITTLE NIGHT SPARK'),
        title: translate('Moon Motes'),
        close: translate('Close Moon Motes'),
        rules: translate('Catch {0} drifting motes. No timer. Take your time.', [NEEDED]),
        restart: translate('Reset motes'),
        won: translate('The meadow is glowing. Zubi is delighted.'),
      }}
      score={[
        <Count key="motes" value={caught.length} of={translate('{0} motes', [NEEDED])} />,
        <span key="lights">
          <b>{figure(motes.length)}</b> {translate('lights in the meadow')}
        </span>,
      ]}
      hint={translate('Tap a mote whenever you’re ready. Four is the charm.')}
      isWon={isWon}
      onRestart={() => setCaught([])}
      onClose={onClose}
    >
      <div className="game-field meadow">
        {motes.map(([x, y], mote) => {
          const isCaught = caught.includes(mote);
          // x serves as the key, so no two motes may share the same one.
          return (
            <button
              key={x}
              type="button"
              className="mote"
              style={{ left: `${x}%`, top: `${y}%` }}
              data-caught={isCaught || undefined}
              aria-label={translate(isCaught ? 'Mote {0}: caught' : 'Mote {0}: drifting', [
                mote + 1,
              ])}
              {...pressable(isWon || isCaught, () => take(mote))}
            >
              <Mark>
                <Orb colour="gold" />
              </Mark>
            </button>
          );
        })}
      </div>
    </GameFrame>
  );
}
