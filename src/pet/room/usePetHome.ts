/*
 * Turns what somebody does in the room into stored progress, care for the pet and a visible
 * answer. An action reads the stored game anew, records its quest through `usePetRecords`, and
 * then sets reaction, care and message. Progress that cannot be saved ends the action there, so
 * the pet gets no care that the game does not know of. Reaction and pop are short-lived states,
 * each ended by a timer of its own.
 */
import { useEffect, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { FIRST_NAME, type ZubiCare } from '@/pet/care/petRecord';
import { applyZubiCare, renameZubi } from '@/pet/care/petStorage';
import { scheduleZubiSync } from '@/pet/care/syncZubi';
import type { GameQuestId } from '@/pet/games/gameCatalogue';
import { loadZubiGame } from '@/pet/rules/gameStorage';
import { questFlags, zubiAdventure } from '@/pet/rules/quests';
import { usePetRecords } from './usePetRecords';

export type Reaction = ZubiCare | 'celebrate';

const REST_MS = 3000;
const REACTION_MS = 1400;
const POP_MS = 240;

const thanks: Record<'feed' | 'rest' | GameQuestId, string> = {
  feed: text('Nom nom. Today’s treat: served with love.'),
  rest: text('Recharged and ready for little adventures.'),
  play: text('Star Pairs complete. Look at you shine!'),
  glow: text('Moon motes caught. The meadow remembers you.'),
  echo: text('Echo Lights complete. What a sweet little song.'),
  orbit: text('Star Path complete. The sky kept your footsteps.'),
  peek: text('Peekaboo! Zubi was hoping you’d find them.'),
  bloom: text('Petal Sort complete. The garden is glowing.'),
};

/** Sets a timer that the next one replaces, and that ends with the screen. */
function useTimer() {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Leaving during a rest drops its timer, so that rest is not counted.
  useEffect(() => () => clearTimeout(timer.current), []);
  return (run: () => void, delay: number) => {
    clearTimeout(timer.current);
    timer.current = setTimeout(run, delay);
  };
}

/** What can be done in the pet's room, and how the pet answers. */
export function usePetHome(userId: number | undefined) {
  const { pet, setPet, game, setGame, clock, saveError, record } = usePetRecords(userId);
  /** English, and translated when shown; {0} is the pet's name. */
  const [message, setMessage] = useState('');
  const [pops, setPops] = useState(false);
  const [reaction, setReaction] = useState<Reaction | null>(null);
  const [isResting, setResting] = useState(false);
  const afterRest = useTimer();
  const afterReaction = useTimer();
  const afterPop = useTimer();

  function say(words: string) {
    setMessage(words);
    setPops(true);
    afterPop(() => setPops(false), POP_MS);
  }

  function react(kind: Reaction) {
    setReaction(kind);
    // The pet looks at rest for as long as the rest lasts.
    afterReaction(() => setReaction(null), kind === 'rest' ? REST_MS : REACTION_MS);
  }

  function care(kind: ZubiCare) {
    setPet(applyZubiCare(userId, kind));
    scheduleZubiSync(userId);
  }

  /** Counts once a day; the pet is glad every time. */
  function complete(quest: keyof typeof thanks) {
    // Read from storage and not from `game`: another tab may have counted the quest, and after a
    // rest this closure is three seconds old.
    const current = loadZubiGame(userId);
    const isCounted = current[questFlags[quest]] || zubiAdventure(current).claimed;
    // A quest already counted, or a claimed day, needs no record, and the pet still answers.
    // Otherwise a failed save stops here, before any care.
    if (!isCounted && !record({ type: quest })) return;
    // The games share one kind of care: 'echo' or 'bloom' becomes 'play'.
    const kind = quest === 'feed' || quest === 'rest' ? quest : 'play';
    react(kind);
    care(kind);
    say(thanks[quest]);
  }

  function stroke() {
    const current = loadZubiGame(userId);
    // Unlike in `complete`, the reaction comes first: the pet answers the hand even when the save
    // fails.
    react('pet');
    const isCounted = current.petted || zubiAdventure(current).claimed;
    if (!isCounted && !record({ type: 'pet' })) return;
    care('pet');
    say(text('{0} leans into your hand. You’re their favorite person.'));
  }

  function rest() {
    // A second press would otherwise restart the three seconds.
    if (isResting) return;
    setResting(true);
    react('rest');
    setMessage(text('Three quiet seconds. Breathe with Zubi.'));
    afterRest(() => {
      setResting(false);
      complete('rest');
    }, REST_MS);
  }

  function claim() {
    const current = loadZubiGame(userId);
    const { ready, claimed } = zubiAdventure(current);
    // The screen may be behind, as when another tab has claimed: showing the stored game is
    // enough.
    if (!ready || claimed) return setGame(current);
    if (!record({ type: 'claim' })) return;
    react('celebrate');
    // `current` is from before the claim, so 99 means that this was day 100.
    say(
      current.completedDays === 99
        ? text('Day 100! Your Mythic Zubi has awakened.')
        : text('Day complete! +100 XP, +20 stardust. See you tomorrow.'),
    );
  }

  function rename(typed: string) {
    // The translated first name is stored as the constant, so that it still follows the language.
    setPet(renameZubi(userId, typed.trim() === translate(FIRST_NAME) ? FIRST_NAME : typed));
    scheduleZubiSync(userId);
  }

  // Until it is given another one, the name is spoken like every other word.
  const name = pet.name === FIRST_NAME ? translate(FIRST_NAME) : pet.name;
  const actions = { feed: () => complete('feed'), win: complete, stroke, rest, claim, rename };
  return { pet, name, game, clock, saveError, message, pops, reaction, isResting, ...actions };
}

export type PetHomeState = ReturnType<typeof usePetHome>;
