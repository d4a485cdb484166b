/*
 * Draws the pet at its stage, with a second picture for closed eyes above the first, and leans it
 * towards the pointer. Pointer moves become a number of degrees that is written straight to a CSS
 * property on the inner span, so they cause no render. The picture's address comes from
 * usePicture, which falls back to the small one after a failed load.
 */
import './petPortrait.css';
import { type PointerEvent, useRef, useState } from 'react';
import { isMotionOff } from '@/appearance/perfStore';
import { translate } from '@/i18n/translate';
import type { ZubiStage } from '@/pet/rules/stages';
import { useWhenConnected } from '@/ui/useWhenConnected';

const LEAN_DEGREES = 1.5;

/** Without network a new stage has no large picture yet, and the small one of the growth journey stands in for it. */
function usePicture(art: ZubiStage['art']) {
  // Holds the stage that failed and not a plain flag, so a pet that reaches another stage tries
  // that one's large picture at once.
  const [missing, setMissing] = useState<ZubiStage['art'] | null>(null);
  useWhenConnected(missing !== null, () => setMissing(null));
  return {
    src: `/assets/zubi/${art}-${art === missing ? 'thumb' : 'hero'}-v2.webp`,
    // If the small picture fails too, the same value is set again, which changes nothing and so
    // cannot loop.
    onError: () => setMissing(art),
  };
}

interface PetPortraitProps {
  stage: ZubiStage;
  name: string;
  isSleeping: boolean;
}

/** Breathes, blinks and leans towards whoever points at it. */
export function PetPortrait({ stage, name, isSleeping }: PetPortraitProps) {
  const pose = useRef<HTMLSpanElement>(null);
  const picture = usePicture(stage.art);
  const lean = (degrees: number) => pose.current?.style.setProperty('--lean', `${degrees}deg`);

  function follow({ clientX, currentTarget }: PointerEvent) {
    if (isSleeping || isMotionOff()) return lean(0);
    // Measured on the outer span, while the lean is set on the one inside it.
    const { left, width } = currentTarget.getBoundingClientRect();
    // Runs from -1 at the left edge to 1 at the right. With left 100, width 200 and clientX 250 it
    // is 0.75 * 2 - 1 = 0.5, a lean of 0.75 degrees.
    const side = ((clientX - left) / width) * 2 - 1;
    lean(Math.min(1, Math.max(-1, side)) * LEAN_DEGREES);
  }

  return (
    <span
      className="pet-portrait"
      data-stage={stage.art}
      data-sleeping={isSleeping || undefined}
      onPointerMove={follow}
      onPointerLeave={() => lean(0)}
      onPointerCancel={() => lean(0)}
    >
      <span ref={pose} className="pet-pose">
        <span className="pet-breath">
          <img
            {...picture}
            alt={translate('{0} at the {1} stage', [name, translate(stage.name).toLowerCase()])}
            width={480}
            height={600}
            draggable={false}
          />
          {stage.art !== 'egg' && (
            <img
              className="pet-lids"
              src={`/assets/zubi/${stage.art}-asleep-v2.webp`}
              alt=""
              width={480}
              height={600}
              draggable={false}
            />
          )}
        </span>
      </span>
    </span>
  );
}
