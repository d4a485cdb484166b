/*
 * Plays hide-and-seek behind four moonflowers until Zubi has been found three times. One state
 * object holds the hiding place, the number of finds and the last hit or miss, so a tap replaces
 * them together and they cannot disagree. A tap runs look, which compares the flower with the
 * hidden place; the hint, score and buttons are then drawn from the result.
 */
import './peekaboo.css';
import { useState } from 'react';
import { translate } from '@/i18n/translate';
import { pressable } from '@/pet/pressable';
import type { ZubiStage } from '@/pet/rules/stages';
import { Count, GameFrame, type GameProps } from './GameFrame';
import { Mark, Moonflower } from './marks';
import { pickOne } from './random';

const FLOWERS = 4;
const NEEDED = 3;

/**
 * A fresh round: a random place and nothing found yet. It is passed to useState uncalled, so React
 * runs it for the first render only; a restart calls it again.
 */
const hide = () => ({
  place: pickOne(FLOWERS),
  finds: 0,
  found: null as number | null,
  missed: null as number | null,
});

export function PeekabooGame({ art, onWin, onClose }: GameProps & { art: ZubiStage['art'] }) {
  const [{ place, finds, found, missed }, setHiding] = useState(hide);
  const isWon = finds === NEEDED;

  function look(flower: number) {
    // A miss keeps place and finds, so Zubi stays put and no progress is lost, but it clears
    // found, which takes the picture away.
    if (flower !== place) return setHiding({ place, finds, found: null, missed: flower });
    const isLast = finds + 1 === NEEDED;
    // The new place comes from hide and may be the same flower again. finds is written after the
    // spread, or it would fall back to 0. With finds at 2, isLast is true and the count becomes 3.
    setHiding({ ...hide(), finds: finds + 1, found: flower });
    if (isLast) onWin();
  }

  function hint(): string {
    // look sets one of missed and found and clears the other; both are null only before the first
    // tap of a round.
    if (missed !== null) return translate('Not this bloom. Try another moonflower.');
    if (found !== null) return translate('There you are. Zubi hid again.');
    return translate('Pick a moonflower.');
  }

  return (
    <GameFrame
      words={{
        eyebrow: translate('A LITTLE HIDE-AND-SEEK'),
        title: translate('Peekaboo'),
        close: translate('Close Peekaboo'),
        rules: translate('Zubi is tucked behind a moonflower. Find them {0} times. No rush.', [
          NEEDED,
        ]),
        restart: translate('New hiding spot'),
        won: translate('Peekaboo! Zubi was giggling the whole time.'),
      }}
      score={[
        <Count key="finds" value={finds} of={translate('{0} finds', [NEEDED])} />,
        isWon ? translate('Found you!') : translate('Look closely'),
      ]}
      hint={hint()}
      isWon={isWon}
      onRestart={() => setHiding(hide())}
      onClose={onClose}
    >
      <div className="game-field flowers">
        {Array.from({ length: FLOWERS }, (_, flower) => {
          const isFound = found === flower;
          return (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: a flower is its place
              key={flower}
              type="button"
              className="moonflower"
              data-found={isFound || undefined}
              data-missed={missed === flower || undefined}
              aria-label={translate(isFound ? 'Moonflower {0}: Zubi was here' : 'Moonflower {0}', [
                flower + 1,
              ])}
              {...pressable(isWon, () => look(flower))}
            >
              {/* A new picture each time, so that it comes up again behind the same flower. */}
              {isFound && <img key={finds} src={`/assets/zubi/${art}-thumb-v2.webp`} alt="" />}
              <Mark>
                <Moonflower />
              </Mark>
            </button>
          );
        })}
      </div>
    </GameFrame>
  );
}
