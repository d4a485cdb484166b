/*
 * Plays five of the games in a real browser by pressing their buttons by name, and checks that the
 * win is reported at the last tap and not again. The song game has a test of its own, as it
 * depends on timers; the other four share one table of taps. Math.random is mocked in both, which
 * makes the song and the hiding places predictable.
 */
import { flushSync } from 'react-dom';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { EchoLightsGame } from './EchoLightsGame';
import { MoonMotesGame } from './MoonMotesGame';
import { PeekabooGame } from './PeekabooGame';
import { PetalSortGame } from './PetalSortGame';
import { StarPathGame } from './StarPathGame';

/**
 * exact is needed because 'Star 1' is also the beginning of 'Star 1: lit'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const pressAll = async (...names: string[]) => {
  for (const name of names) await button(name).click();
};

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

test('a song is seen and said note by note, and starts again after a wrong one', async () => {
  // Only these two are faked; other clocks keep running for the browser and the waiting expects.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The song is star, star, spark, star.
  const notes = [0, 0, 0.9, 0];
  vi.spyOn(Math, 'random').mockImplementation(() => notes.shift() ?? 0);
  const onWin = vi.fn();
  await render(<EchoLightsGame onWin={onWin} onClose={vi.fn()} />);
  const said = () => document.querySelector('[aria-live="assertive"]')?.textContent;
  // flushSync renders what the timers have set before said reads the page.
  const pass = (milliseconds: number) => flushSync(() => vi.advanceTimersByTime(milliseconds));
  // Waits 450 ms for the song to begin, then reads each note while it sounds and again after it,
  // 700 ms a note.
  const listen = () => {
    const heard = [];
    pass(450);
    for (let note = 0; note < 4; note += 1) {
      heard.push(said());
      pass(450);
      heard.push(said());
      pass(250);
    }
    return heard.join(' ');
  };
  // The silent readings are empty strings, so joining with spaces leaves two between notes and one
  // at the end.
  const song = 'star  star  spark  star ';
  expect(listen()).toBe(song);
  // The second note should be star, so moon is the mistake, and the song is played from its start
  // again.
  await pressAll('star orb', 'moon orb');
  await expect.element(page.getByText('Almost. Watch once more')).toBeVisible();
  await expect.element(button('star orb')).toHaveAttribute('aria-disabled', 'true');
  expect(listen()).toBe(song);
  await pressAll('star orb', 'star orb', 'spark orb');
  expect(onWin).not.toHaveBeenCalled();
  await pressAll('star orb');
  expect(onWin).toHaveBeenCalledOnce();
  await expect.element(page.getByText('Song complete')).toBeVisible();
});

const flowers = [1, 2, 3, 4].map((flower) => `Moonflower ${flower}`);

// Each row holds a name, the game, the taps before the last, the last tap and a button that must
// be closed afterwards. In Petal Sort the second violet petal goes to the rose bowl first and is
// still in hand for the violet one.
test.each([
  [
    'Moon Motes',
    MoonMotesGame,
    ['Mote 1: drifting', 'Mote 3: drifting', 'Mote 4: drifting'],
    'Mote 6: drifting',
    'Mote 2: drifting',
  ],
  // The second tap on star 1 puts the path out.
  [
    'Star Path',
    StarPathGame,
    ['Star 1', 'Star 1: lit', 'Star 1', 'Star 2', 'Star 3', 'Star 4'],
    'Star 5',
    'Star 5: lit',
  ],
  [
    'Peekaboo',
    (props: Parameters<typeof StarPathGame>[0]) => <PeekabooGame art="kid" {...props} />,
    [flowers[1], flowers[0], 'Moonflower 1: Zubi was here'] as string[],
    'Moonflower 1: Zubi was here',
    flowers[2] as string,
  ],
  [
    'Petal Sort',
    PetalSortGame,
    ['rose', 'gold', 'violet'].flatMap((colour) =>
      [1, 2].flatMap((petal) =>
        colour === 'violet' && petal === 2
          ? ['violet petal 2', 'rose bowl']
          : [`${colour} petal ${petal}`, `${colour} bowl`],
      ),
    ),
    'violet bowl',
    'gold bowl',
  ],
])('%s is won at its last tap, and once', async (_, Game, taps, last, afterwards) => {
  // With 0 each time Zubi hides behind moonflower 1 in every round, so the Peekaboo row has one
  // miss and then three finds there.
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const onWin = vi.fn();
  await render(<Game onWin={onWin} onClose={vi.fn()} />);
  await pressAll(...taps);
  expect(onWin).not.toHaveBeenCalled();
  await pressAll(last);
  expect(onWin).toHaveBeenCalledOnce();
  // What is closed can still be reached, and does nothing.
  await expect.element(button(afterwards)).toHaveAttribute('aria-disabled', 'true');
  // The event is sent to the element itself, so the click arrives although the button is marked as
  // disabled.
  button(afterwards)
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(onWin).toHaveBeenCalledOnce();
  await expect.element(button('Play again for fun')).toBeVisible();
});
