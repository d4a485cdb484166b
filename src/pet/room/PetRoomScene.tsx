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
      <button
        type="button"
        className="loft-spot loft-bed"
        aria-label={translate('Rest in the cloud bed')}
        {...pressable(isResting, onRest)}
      >
        {translate(isResting ? 'Dreaming…' : 'Rest here')}
      </button>
      <button
        type="button"
        className="loft-spot loft-bowl"
        aria-label={translate('Serve a berry treat')}
        {...pressable(isResting, onFeed)}
      >
        {translate('Snack time')}
      </button>
      <button
        type="button"
        className="loft-spot loft-basket"
        aria-label={translate('Open the toy basket')}
        onClick={onPlay}
      >
        {translate('Let’s play')}
      </button>
    </>
  );
}
