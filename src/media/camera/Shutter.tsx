import { type PointerEvent, useEffect, useRef } from 'react';
import { translate } from '@/i18n/translate';
import { useLatest } from '@/ui/useLatest';

const HOLD_MS = 350;

interface ShutterProps {
  isReady: boolean;
  isRecording: boolean;
  onPhoto: () => void;
  onHold: () => void;
  onRelease: () => void;
  /** The system has taken the finger away. */
  onCancel: () => void;
}

/** A tap takes a photo, and so does a key; holding it or the space bar records for as long as it is held. */
export function Shutter(props: ShutterProps) {
  const { isReady, isRecording, onPhoto, onHold, onRelease, onCancel } = props;
  const hold = useLatest(onHold);
  const press = useRef<'none' | 'short' | 'held'>('none');
  const isByKey = useRef(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => {
    if (isReady) return () => clearTimeout(timer.current);
  }, [isReady]);

  function onPointerDown({ button, isPrimary, currentTarget, pointerId }: PointerEvent) {
    if (button !== 0 || !isPrimary) return;
    currentTarget.setPointerCapture(pointerId);
    begin(false);
  }

  function begin(byKey: boolean) {
    isByKey.current = byKey;
    press.current = 'short';
    clearTimeout(timer.current);
    timer.current = setTimeout(() => {
      press.current = 'held';
      hold();
    }, HOLD_MS);
  }

  function end(): typeof press.current {
    const ended = press.current;
    press.current = 'none';
    clearTimeout(timer.current);
    return ended;
  }

  function release() {
    const ended = end();
    // A recording that has failed meanwhile leaves nothing to hand over, least of all a photo.
    if (ended === 'short') onPhoto();
    else if (ended === 'held') onRelease();
  }

  function cancel() {
    if (end() !== 'none') onCancel();
  }

  return (
    <button
      type="button"
      className="shutter"
      aria-label={translate('Take photo (hold for video)')}
      title={translate('Take photo (hold for video)')}
      data-recording={isRecording || undefined}
      disabled={!isReady}
      onPointerDown={onPointerDown}
      onPointerUp={({ isPrimary }) => isPrimary && release()}
      onPointerCancel={({ isPrimary }) => isPrimary && cancel()}
      onKeyDown={({ key, repeat }) => {
        if (key === ' ' && !repeat) begin(true);
      }}
      onKeyUp={(event) => {
        if (event.key !== ' ') return;
        // No click follows.
        event.preventDefault();
        release();
      }}
      // The key is released elsewhere. A finger is not: it may press before the camera has taken the focus.
      onBlur={() => isByKey.current && cancel()}
      onClick={({ detail }) => {
        // Of a key, or of a screen reader.
        if (detail === 0) onPhoto();
      }}
      onContextMenu={(event) => event.preventDefault()}
    />
  );
}
