/*
 * Shows the pet in its room, with buttons for its care, a line on its mood and meters for its
 * needs. The state and the actions come in as home, and from them the stage, the needs and the
 * mood are worked out on each render. The scene carries that state as data attributes for the
 * styles. A hook watches whether the scene can be seen: when it cannot, it is marked as paused and
 * the floating marks are left out.
 */
import './loft.css';
import './petCare.css';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { text } from '@/i18n/text';
import { plural, translate } from '@/i18n/translate';
import { needsAt, type ZubiMood, zubiMood, zubiMoodTitle } from '@/pet/care/petRecord';
import { translateMeaning } from '@/pet/meaning';
import { pressable } from '@/pet/pressable';
import { zubiStageFor, zubiStages } from '@/pet/rules/stages';
import { Badge } from '@/ui/controls/Badge';
import { GameIcon, SleepIcon, TreatIcon } from '@/ui/icons';
import { PetPortrait } from './PetPortrait';
import { PetRoomScene } from './PetRoomScene';
import { PetStatMeter } from './PetStatMeter';
import type { PetHomeState, Reaction } from './usePetHome';

/**
 * Typed by Reaction, so a new reaction does not compile until it has marks here. They are
 * decoration and hidden from screen readers.
 */
const marks: Record<Reaction, readonly string[]> = {
  rest: ['z', 'z', 'Z'],
  feed: ['🍓', '✧', '♡'],
  pet: ['♡', '✧', '♡'],
  play: ['✦', '✧', '♡'],
  celebrate: ['✦', '✧', '♡'],
};

/**
 * Kept in English and translated while rendering, so the words follow the language in use at that
 * time.
 */
const moods: Record<ZubiMood, string> = {
  hungry: text('Hungry'),
  sleepy: text('Sleepy'),
  playful: text('Playful'),
  curious: text('Curious'),
  happy: text('Happy'),
};

/** Whether enough of it is on the screen, of a page that somebody sees, to be worth moving. */
function useIsInView(element: RefObject<HTMLElement | null>): boolean {
  // Starts as true, and stays so in a browser without IntersectionObserver, where the scene then
  // pauses just for a hidden page.
  const [isOnScreen, setOnScreen] = useState(true);
  const [isPageShown, setPageShown] = useState(!document.hidden);
  // A page in a background tab can still have the scene within its viewport, so the observer below
  // does not cover this case.
  useEffect(() => {
    const follow = () => setPageShown(!document.hidden);
    document.addEventListener('visibilitychange', follow);
    return () => document.removeEventListener('visibilitychange', follow);
  }, []);
  useEffect(() => {
    // The ref is filled before effects run, so null means that the element was not rendered.
    if (element.current === null || !('IntersectionObserver' in window)) return;
    // Several changes can arrive in one call, and the last entry is the newest. With 5% of the
    // scene visible the ratio is 0.05 and it counts as out of view; from 0.1 on it is in view.
    const observer = new IntersectionObserver(
      (entries) => setOnScreen((entries.at(-1)?.intersectionRatio ?? 1) >= 0.1),
      { threshold: 0.1 },
    );
    observer.observe(element.current);
    // Ends the watching when the component goes, so no state is set from an old observer.
    return () => observer.disconnect();
  }, [element]);
  return isOnScreen && isPageShown;
}

/**
 * With 27 completed days and a next stage at day 30, three are missing and the plural form is
 * used.
 */
function nextStageLine(completedDays: number): string {
  // Takes the first match, so zubiStages has to be in ascending order of days. A stage whose day
  // equals the completed days counts as reached.
  const next = zubiStages.find(({ day }) => day > completedDays);
  // No later stage is left, so there is nothing to count down to.
  if (next === undefined) return translate('100 days of love. A mythical bond.');
  const missing = next.day - completedDays;
  return translate('{0} completed {1} to {2}', [
    missing,
    translate(plural(missing, 'day', 'days')),
    translate(next.name),
  ]);
}

interface PetStageProps {
  home: PetHomeState;
  playButton: RefObject<HTMLButtonElement | null>;
  onPlay: () => void;
}

/** The pet in its room, what it needs, and what can be done for it. */
export function PetStage({ home, playButton, onPlay }: PetStageProps) {
  const { pet, name, game, clock, reaction, isResting, message } = home;
  // Shared by the scene's element and the hook that watches it.
  const scene = useRef<HTMLDivElement>(null);
  const isInView = useIsInView(scene);
  const stage = zubiStageFor(game.completedDays);
  // The needs depend on the time as well as the pet, so a new clock value can change the meters
  // and the mood without any action.
  const needs = needsAt(pet, clock);
  const mood = zubiMood(needs);
  return (
    <section className="loft" aria-label={translate('The moonlit loft')}>
      <div
        ref={scene}
        className="loft-scene"
        data-resting={isResting || undefined}
        data-reaction={reaction ?? undefined}
        data-pop={home.pops || undefined}
        data-paused={!isInView || undefined}
      >
        <PetRoomScene isResting={isResting} onRest={home.rest} onFeed={home.feed} onPlay={onPlay} />
        <button
          type="button"
          className="loft-pet"
          aria-label={translate('Pet {0}', [name])}
          {...pressable(isResting, home.stroke)}
        >
          <PetPortrait stage={stage} name={name} isSleeping={isResting} />
        </button>
        {reaction && isInView && (
          <span key={reaction} className="loft-marks" aria-hidden="true">
            {marks[reaction].map((mark, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two of them may be the same
              <span key={at}>{mark}</span>
            ))}
          </span>
        )}
        <p className="loft-top">
          <span>{translate('The moonlit loft')}</span>
          <span>
            {translate(plural(game.completedDays, '{0} DAY TOGETHER', '{0} DAYS TOGETHER'), [
              game.completedDays,
            ])}
          </span>
        </p>
      </div>
      <div className="pet-care">
        <button type="button" {...pressable(isResting, home.feed)}>
          <TreatIcon size={20} />
          {translate('Feed')}
        </button>
        <button ref={playButton} type="button" onClick={onPlay}>
          <GameIcon size={20} />
          {translateMeaning('Play', text('Let’s play'))}
        </button>
        <button type="button" {...pressable(isResting, home.rest)}>
          <SleepIcon size={20} />
          {translate(isResting ? 'Resting…' : 'Rest')}
        </button>
      </div>
      <div className="pet-state">
        <div>
          <b>{isResting ? translate('A soft little moment…') : zubiMoodTitle(mood, name)}</b>
          <small>{translate(message || 'Touch {0} and say hello', [name])}</small>
        </div>
        <div>
          <Badge>
            {translate(stage.name)} · {translate(moods[mood])}
          </Badge>
          <small>{nextStageLine(game.completedDays)}</small>
        </div>
      </div>
      <div className="pet-needs">
        <PetStatMeter label={translate('Tummy')} value={needs.hunger} tone="hunger" />
        <PetStatMeter label={translate('Energy')} value={needs.energy} tone="energy" />
        <PetStatMeter label={translate('Joy')} value={needs.joy} tone="joy" />
      </div>
    </section>
  );
}
