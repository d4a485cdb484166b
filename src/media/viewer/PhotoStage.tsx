/*
 * Draws the picture and its zoom buttons from the state that the gestures hook hands in, and keeps
 * no zoom of its own. The phase and that state give the picture's transform, pointer events go
 * back to the hook, and the buttons ask it for a new scale. When a transition ends, the hook is
 * told to drop its animated flag.
 */
import { useEffect, useRef } from 'react';
import { localDigits, translate } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { CollapseIcon, MinusIcon, PlusIcon } from '@/ui/icons';
import { useLatest } from '@/ui/useLatest';
import type { usePhotoGestures } from './usePhotoGestures';
import { distanceOf, MAX_SCALE } from './zoom';

/**
 * Half of the picture's resting size. A step may overshoot, since `zoomTo` clamps it: from 4.8 it
 * ends at 5, and from 1.2 back at 1.
 */
const STEP = 0.5;

export type ViewerPhase = 'enter' | 'open' | 'leave';

interface PhotoStageProps {
  url: string;
  alt: string;
  phase: ViewerPhase;
  gestures: ReturnType<typeof usePhotoGestures>;
}

function pictureStyle(phase: ViewerPhase, { zoom, drag }: PhotoStageProps['gestures']) {
  if (phase === 'enter') return { transform: 'scale(0.82)', opacity: 0 };
  if (phase === 'leave') {
    // Starts from where the picture was let go and sinks 40 pixels further, so a flung picture
    // does not first jump back to the middle.
    return { transform: `translate(${drag.x}px, ${drag.y + 40}px) scale(0.7)`, opacity: 0 };
  }
  const { scale, shift } = zoom;
  // Only a picture at rest shrinks as it is pulled: 90 pixels give 0.9, and from 252 on it stays
  // at 0.72.
  const shrink = scale === 1 ? Math.max(0.72, 1 - distanceOf(drag) / 900) : 1;
  // The move is written before the scale, so shifts are pixels of the window and are not
  // multiplied by the zoom.
  return {
    transform: `translate(${shift.x + drag.x}px, ${shift.y + drag.y}px) scale(${scale * shrink})`,
  };
}

export function PhotoStage({ url, alt, phase, gestures }: PhotoStageProps) {
  const { zoom, isAnimated, zoomTo, onWheel, pointerHandlers, endAnimation } = gestures;
  const picture = useRef<HTMLImageElement>(null);
  const turn = useLatest(onWheel);
  useEffect(() => {
    const element = picture.current;
    // React listens in a way that could not keep the page from zooming.
    element?.addEventListener('wheel', turn, { passive: false });
    return () => element?.removeEventListener('wheel', turn);
  }, [turn]);
  // The buttons compare the scale exactly with 1 and the maximum. That works because clamping
  // returns these very numbers at the limits.
  return (
    <>
      <div className="viewer-stage">
        <img
          ref={picture}
          className="viewer-photo"
          src={url}
          alt={alt}
          draggable={false}
          data-phase={phase}
          data-animated={isAnimated || undefined}
          data-zoomed={zoom.scale > 1 || undefined}
          style={pictureStyle(phase, gestures)}
          onTransitionEnd={endAnimation}
          {...pointerHandlers}
        />
      </div>
      <div className="viewer-zoom">
        <IconButton
          label={translate('Zoom out')}
          disabled={zoom.scale === 1}
          onClick={() => zoomTo(zoom.scale - STEP)}
        >
          <MinusIcon />
        </IconButton>
        <output>{localDigits(`${Math.round(zoom.scale * 100)}%`)}</output>
        <IconButton
          label={translate('Zoom in')}
          disabled={zoom.scale === MAX_SCALE}
          onClick={() => zoomTo(zoom.scale + STEP)}
        >
          <PlusIcon />
        </IconButton>
        <IconButton
          label={translate('Reset zoom')}
          disabled={zoom.scale === 1}
          onClick={() => zoomTo(1)}
        >
          <CollapseIcon />
        </IconButton>
      </div>
    </>
  );
}
