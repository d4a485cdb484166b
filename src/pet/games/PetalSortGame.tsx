/*
 * Has the player sort six petals into three bowls by colour. A petal is first taken into the hand
 * and then put into a bowl: take fills held, and put either moves it on to placed or notes the
 * mistake in wasWrong. The petals themselves never change; the tray, the bowls, the counts and the
 * win are all worked out from placed and held. The bowls stay closed while no petal is held.
 */
import './petalSort.css';
import { useState } from 'react';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { figure } from '@/pet/figure';
import { pressable } from '@/pet/pressable';
import { Count, GameFrame, type GameProps } from './GameFrame';
import { Bowl, Mark, Petal } from './marks';

const colours = ['rose', 'gold', 'violet'] as const;
type Colour = (typeof colours)[number];

const colourNames: Record<Colour, string> = {
  rose: text('rose'),
  gold: text('gold'),
  violet: text('violet'),
};

/**
 * Gives rose 1, rose 2, gold 1 and so on: 3 colours by 2 numbers make 6 petals. They are built
 * once, outside the component, because held === petal and placed.includes(petal) compare by
 * identity.
 */
const petals = colours.flatMap((colour) => [1, 2].map((number) => ({ colour, number })));
type PetalOfTray = (typeof petals)[number];

export function PetalSortGame({ onWin, onClose }: GameProps) {
  const [placed, setPlaced] = useState<readonly PetalOfTray[]>([]);
  const [held, setHeld] = useState<PetalOfTray | null>(null);
  const [wasWrong, setWrong] = useState(false);
  const isWon = placed.length === petals.length;

  // Taking another petal simply swaps it for the one in hand, and an old mistake no longer counts.
  function take(petal: PetalOfTray) {
    setHeld(petal);
    setWrong(false);
  }

  function put(bowl: Colour) {
    if (held === null) return;
    // The petal stays in hand after a wrong bowl, so the next bowl can be tried at once without
    // taking it again.
    if (held.colour !== bowl) return setWrong(true);
    setPlaced([...placed, held]);
    setHeld(null);
    setWrong(false);
    // placed is the list from before this petal, so the last one is seen as 5 + 1 === 6.
    if (placed.length + 1 === petals.length) onWin();
  }

  function reset() {
    setPlaced([]);
    setHeld(null);
    setWrong(false);
  }

  function state(): string {
    // held goes first, though it cannot hide the win: put empties the hand along with the last
    // petal.
    if (held) return translate('Holding {0}', [translate(colourNames[held.colour])]);
    return isWon ? translate('Garden tidy') : translate('Pick a petal');
  }

  function hint(): string {
    // wasWrong has to be asked before held, as a petal is still held after a mistake.
    if (wasWrong) return translate('That bowl is the wrong color. Try another.');
    return held ? translate('Now choose a matching bowl.') : translate('Tap a petal to begin.');
  }

  return (
    <GameFrame
      words={{
        eyebrow: translate('A LITTLE GARDEN'),
        title: translate('Petal Sort'),
        close: translate('Close Petal Sort'),
        rules: translate(
          'Select a petal, then tuck it into the matching bowl. Six petals, three colors.',
        ),
        restart: translate('Reset petals'),
        won: translate('Every petal found its home. Zubi is delighted.'),
      }}
      score={[
        <Count key="petals" value={placed.length} of={translate('{0} petals', [petals.length])} />,
        state(),
      ]}
      hint={hint()}
      isWon={isWon}
      onRestart={reset}
      onClose={onClose}
    >
      <div className="game-field garden">
        <div className="petals">
          {petals.map((petal) => {
            const { colour, number } = petal;
            const isPlaced = placed.includes(petal);
            // The transform below makes a lone petal fill its mark. Its middle stays at 24, since
            // 24 × 1.9 − 21.6 = 24, and its height grows from 3–24 to about 6–46 of the 48 units.
            return (
              <button
                key={`${colour} ${number}`}
                type="button"
                className="petal"
                data-placed={isPlaced || undefined}
                aria-pressed={held === petal}
                aria-label={translate(isPlaced ? '{0} petal {1}: placed' : '{0} petal {1}', [
                  translate(colourNames[colour]),
                  number,
                ])}
                {...pressable(isPlaced || isWon, () => take(petal))}
              >
                <Mark>
                  <g transform="translate(-21.6 .5) scale(1.9)">
                    <Petal colour={colour} />
                  </g>
                </Mark>
              </button>
            );
          })}
        </div>
        <div className="bowls">
          {colours.map((colour) => (
            <button
              key={colour}
              type="button"
              className="petal-bowl"
              {...pressable(held === null || isWon, () => put(colour))}
            >
              <Mark>
                {placed
                  .filter((petal) => petal.colour === colour)
                  .map(({ number }) => (
                    <Petal key={number} colour={colour} turn={number === 1 ? -24 : 24} />
                  ))}
                <Bowl colour={colour} />
              </Mark>
              <span className="sr-only">
                {translate('{0} bowl', [translate(colourNames[colour])])}
              </span>
              <span aria-hidden="true">
                {translate(colourNames[colour])}{' '}
                <small>
                  {figure(placed.filter((petal) => petal.colour === colour).length)} / {figure(2)}
                </small>
              </span>
            </button>
          ))}
        </div>
      </div>
    </GameFrame>
  );
}
