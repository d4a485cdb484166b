/*
 * Shows a song of four lights and has the player tap them back in order. A new `show` object
 * starts the effect, whose timers light the orbs one after the other and then hand over to the
 * player. `play` sets that object together with the rest of the state, for a new song as well as
 * for the same one after a miss. `played` counts the right taps and so is also the index of the
 * note expected next.
 */
import './echoLights.css';
import { useEffect, useState } from 'react';
import { translate } from '@/i18n/translate';
import { pressable } from '@/pet/pressable';
import { Count, GameFrame, type GameProps } from './GameFrame';
import { type Face, faceNames, faces, Mark } from './marks';
import { pickOne } from './random';

const orbs = ['star', 'moon', 'heart', 'spark'] as const satisfies readonly Face[];
const NOTES = 4;
const FIRST_NOTE_MS = 450;
const GLOW_MS = 450;
const NOTE_MS = 700;

const newSong = () => Array.from({ length: NOTES }, () => orbs[pickOne(orbs.length)]);

export function EchoLightsGame({ onWin, onClose }: GameProps) {
  /** Another object, with the same song or another, is shown from its beginning. */
  const [show, setShow] = useState(() => ({ song: newSong() }));
  const [isWatching, setWatching] = useState(true);
  const [lit, setLit] = useState<Face | null>(null);
  const [played, setPlayed] = useState(0);
  const [hasMissed, setMissed] = useState(false);
  // Derived, so that setting `played` back to 0 also ends the won state.
  const isWon = played === NOTES;

  useEffect(() => {
    // The first note glows from 450 to 900 ms, the second from 1150 to 1600, with 250 ms of dark
    // between them. The last goes dark at 3000, and the player's turn begins at 3250.
    const timers = show.song.flatMap((orb, note) => [
      setTimeout(() => setLit(orb ?? null), FIRST_NOTE_MS + note * NOTE_MS),
      setTimeout(() => setLit(null), FIRST_NOTE_MS + note * NOTE_MS + GLOW_MS),
    ]);
    timers.push(setTimeout(() => setWatching(false), FIRST_NOTE_MS + NOTES * NOTE_MS));
    // Timers left from an earlier show would light orbs in the middle of the next one.
    return () => {
      for (const timer of timers) clearTimeout(timer);
    };
  }, [show]);

  function play(song: typeof show.song, afterMiss: boolean) {
    setShow({ song });
    setWatching(true);
    setLit(null);
    setPlayed(0);
    setMissed(afterMiss);
  }

  function tap(orb: Face) {
    // One wrong tap loses the notes tapped so far, and the same song is shown again.
    if (orb !== show.song[played]) return play(show.song, true);
    setMissed(false);
    setPlayed(played + 1);
    // `played` keeps its old value until the next render, so the win is told by the sum.
    if (played + 1 === NOTES) onWin();
  }

  function phase(): string {
    if (isWon) return translate('Song complete');
    return isWatching ? translate('Watching…') : translate('Your turn');
  }

  function hint(): string {
    if (hasMissed) return translate('Almost. Watch once more — you’ve got this.');
    return isWatching
      ? translate('Remember the order of the little lights.')
      : translate('Tap the orbs in the same order.');
  }

  return (
    <GameFrame
      words={{
        eyebrow: translate('A LITTLE ECHO'),
        title: translate('Echo Lights'),
        close: translate('Close Echo Lights'),
        rules: translate('Watch the four-note glow, then tap the same orbs in order. No timer.'),
        restart: translate('New song'),
        won: translate('Perfect echo. Zubi hummed along.'),
      }}
      score={[<Count key="notes" value={played} of={translate('{0} notes', [NOTES])} />, phase()]}
      hint={hint()}
      isWon={isWon}
      onRestart={() => play(newSong(), false)}
      onClose={onClose}
    >
      <div className="game-field orbs">
        {orbs.map((orb) => (
          <button
            key={orb}
            type="button"
            className="orb"
            data-lit={lit === orb || undefined}
            aria-label={translate('{0} orb', [translate(faceNames[orb])])}
            {...pressable(isWatching || isWon, () => tap(orb))}
          >
            <Mark>{faces[orb]}</Mark>
          </button>
        ))}
      </div>
      {/* The dark between two notes empties it, so that a note is said again when it comes twice. */}
      <p className="sr-only" aria-live="assertive">
        {lit && translate(faceNames[lit])}
      </p>
    </GameFrame>
  );
}
