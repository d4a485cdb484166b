/*
 * Places the picture of the room and three buttons over it, and passes their presses to the
 * parent. While the pet rests, the bed and the bowl go through pressable, which takes away their
 * handler but leaves them focusable. The basket stays open for presses during a rest. Visible
 * captions are hidden from screen readers, which get a fuller text instead.
 */
import { translate } from '@/i18n/translate';
import { pressable } from '@/pet/pressable';

interface PetRoomSceneProps {
  isResting: boolean;
  onRest: () => void;
  onFeed: () => void;
  onPlay: () => void;
}

/** The loft at night. Its bed, its bowl and its basket can be pressed. */
export function PetRoomScene({ isResting, onRest, onFeed, onPlay }: PetRoomSceneProps) {
  return (
    <>
      <img className="loft-room" src="/assets/zubi/loft-v2.svg" alt="" draggable={false} />
      <button type="button" className="loft-spot loft-bed" {...pressable(isResting, onRest)}>
        <span className="sr-only">{translate('Rest in the cloud bed')}</span>
        <span aria-hidden="true">{translate(isResting ? 'Dreaming…' : 'Rest here')}</span>
      </button>
      <button type="button" className="loft-spot loft-bowl" {...pressable(isResting, onFeed)}>
        <span className="sr-only">{translate('Serve a berry treat')}</span>
        <span aria-hidden="true">{translate('Snack time')}</span>
      </button>
      <button type="button" className="loft-spot loft-basket" onClick={onPlay}>
        <span className="sr-only">{translate('Open the toy basket')}</span>
        <span aria-hidden="true">{translate('Let’s play')}</span>
      </button>
    </>
  );
}
