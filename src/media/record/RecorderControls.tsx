/*
 * Draws the buttons of the recorder in one of three sets: to send or retake a finished take, to
 * pause or stop a running recording, or else to start one. What it shows comes from the sheet, and
 * presses go back to the sheet's handlers. While a phase is under way, the discard button and the
 * last button are disabled.
 */
import { useEffect, useRef } from 'react';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import {
  MicIcon,
  PauseIcon,
  RetryIcon,
  SendIcon,
  StopIcon,
  TrashIcon,
  VideoIcon,
} from '@/ui/icons';
import type { RecorderState } from './useRecorderSheet';

/** The next step is always the last button. */
export function RecorderControls({ sheet }: { sheet: RecorderState }) {
  const { mode, phase, take, recording, paused } = sheet;
  const isBusy = phase !== null;
  const next = useRef<HTMLButtonElement>(null);

  // The button that was pressed has made room for another one.
  const step = `${recording} ${phase} ${take === null}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each step
  useEffect(() => {
    // When a focused button is removed, focus falls to the body; focus that is anywhere else is
    // left alone. A disabled button cannot take it, but phase is part of step, so this runs again
    // when the phase ends, as from "false starting true" to "true null true".
    if (document.activeElement === document.body) next.current?.focus({ preventScroll: true });
  }, [step]);

  // Shared by the two sets that have something to lose; the start set goes without it.
  const discard = (
    <IconButton
      variant="danger"
      label={translate('Discard recording')}
      disabled={isBusy}
      onClick={sheet.close}
    >
      <TrashIcon />
    </IconButton>
  );

  // Asked before recording: if both were set, the buttons of the take would win.
  if (take) {
    // Sending alone swaps Retake for Cancel, which stays enabled so that a slow upload can be
    // stopped.
    const isSending = phase === 'sending';
    return (
      <div className="recorder-controls">
        {discard}
        {isSending ? (
          <Button size="lg" variant="secondary" onClick={sheet.cancelSending}>
            {translate('Cancel')}
          </Button>
        ) : (
          <Button size="lg" variant="secondary" leftIcon={<RetryIcon />} onClick={sheet.retake}>
            {translate('Retake')}
          </Button>
        )}
        <Button
          ref={next}
          size="lg"
          leftIcon={<SendIcon />}
          disabled={isBusy}
          onClick={sheet.sendRecording}
        >
          {isSending ? translate('Sending…') : translate('Send message')}
        </Button>
      </div>
    );
  }

  // A pause is part of a recording: recording must stay true during it, or the button to resume
  // would give way to the one that starts.
  if (recording) {
    return (
      <div className="recorder-controls">
        {discard}
        <IconButton
          variant="surface"
          label={paused ? translate('Resume recording') : translate('Pause recording')}
          disabled={isBusy}
          onClick={sheet.togglePause}
        >
          {paused ? <MicIcon /> : <PauseIcon />}
        </IconButton>
        <Button
          ref={next}
          size="lg"
          leftIcon={<StopIcon />}
          disabled={isBusy}
          onClick={sheet.stopRecording}
        >
          {translate('Stop & preview')}
        </Button>
      </div>
    );
  }

  // Icon needs its capital: JSX takes a lower-case tag for an HTML element, not for a variable.
  const [Icon, label] =
    mode === 'video'
      ? [VideoIcon, translate('Record video message')]
      : [MicIcon, translate('Record voice message')];
  return (
    <div className="recorder-controls">
      <Button ref={next} size="lg" leftIcon={<Icon />} disabled={isBusy} onClick={sheet.record}>
        {phase === 'starting' ? translate('Opening microphone…') : label}
      </Button>
    </div>
  );
}
