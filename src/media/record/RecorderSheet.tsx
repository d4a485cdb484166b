import '@/media/bubbles/media.css';
import '@/media/voice/voice.css';
import './recorder.css';
import { type CSSProperties, useCallback, useEffect, useRef } from 'react';
import { text } from '@/i18n/text';
import { translate, translateIfString, useLanguage } from '@/i18n/translate';
import { formatVoiceClock } from '@/media/voice/formatVoiceClock';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import {
  MicIcon,
  PauseIcon,
  RetryIcon,
  SendIcon,
  StopIcon,
  TrashIcon,
  VideoIcon,
} from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { type RecorderMode, recordingLimitLabel, recordingLimitSeconds } from './recorderModes';
import { TakePlayer } from './TakePlayer';
import { useRecorderSheet } from './useRecorderSheet';

interface ModeTab extends Tab {
  id: RecorderMode;
}

const tabs: Record<RecorderMode, ModeTab> = {
  voice: { id: 'voice', label: text('Voice'), icon: MicIcon },
  video: { id: 'video', label: text('Video'), icon: VideoIcon },
};
const STAGE = 'recorder-stage';

export interface RecorderSheetProps extends SendTarget {
  open: boolean;
  onClose: () => void;
}

/** Records a voice or round video message, lets it be heard, and sends it. It belongs to one conversation. */
export function RecorderSheet({ open, onClose, ...target }: RecorderSheetProps) {
  const { dialogId, dialogType } = target;
  return <Recorder key={`${dialogType} ${dialogId}`} open={open} onClose={onClose} {...target} />;
}

function Recorder({ open, onClose, ...target }: RecorderSheetProps) {
  useLanguage();
  const sheet = useRecorderSheet(target, onClose);
  const { mode, phase, take, error, recording, paused, elapsed, levels, getStream } = sheet;
  const isBusy = phase !== null;
  const isVideo = mode === 'video';
  const limit = recordingLimitSeconds[mode];
  const main = useRef<HTMLButtonElement>(null);
  // Set again at each reading of the loudness, the picture would never begin.
  const showStream = useCallback(
    (video: HTMLVideoElement | null) => {
      if (video) video.srcObject = getStream();
    },
    [getStream],
  );

  // The button that was pressed has made room for another one.
  const step = `${recording} ${phase} ${take === null}`;
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each step
  useEffect(() => {
    if (open && document.activeElement === document.body) {
      main.current?.focus({ preventScroll: true });
    }
  }, [open, step]);

  const [status, hint] = take
    ? [translate('PREVIEW'), translate('Take a listen. Keep it, or try another take.')]
    : recording
      ? [
          paused ? translate('PAUSED') : translate('RECORDING'),
          translate('{0} remaining · Stop to preview', [
            formatVoiceClock(Math.max(0, limit - elapsed)),
          ]),
        ]
      : [
          translate('YOUR MOMENT'),
          translate('{0} · Preview before sending', [translate(recordingLimitLabel[mode])]),
        ];

  function stage() {
    if (take) return <TakePlayer take={take} />;
    if (!isVideo) {
      return (
        <div className="recorder-levels" aria-hidden="true">
          {levels.map((level, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: each bar is a place, through which the readings move
            <i key={index} style={{ '--level': level } as CSSProperties} />
          ))}
        </div>
      );
    }
    if (recording) {
      return (
        <video
          ref={showStream}
          className="recorder-frame recorder-mirror"
          autoPlay
          muted
          playsInline
        />
      );
    }
    return (
      <div className="recorder-frame">
        <VideoIcon size={40} />
      </div>
    );
  }

  const discard = (
    <IconButton
      size="lg"
      variant="danger"
      label={translate('Discard recording')}
      disabled={isBusy}
      onClick={sheet.close}
    >
      <TrashIcon />
    </IconButton>
  );

  function controls() {
    if (take) {
      const isSending = phase === 'sending';
      return (
        <>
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
            ref={main}
            size="lg"
            leftIcon={<SendIcon />}
            disabled={isBusy}
            onClick={sheet.sendRecording}
          >
            {isSending ? translate('Sending…') : translate('Send message')}
          </Button>
        </>
      );
    }
    if (recording) {
      return (
        <>
          {discard}
          <IconButton
            size="lg"
            variant="surface"
            label={paused ? translate('Resume recording') : translate('Pause recording')}
            disabled={isBusy}
            onClick={sheet.togglePause}
          >
            {paused ? isVideo ? <VideoIcon /> : <MicIcon /> : <PauseIcon />}
          </IconButton>
          <Button
            ref={main}
            size="lg"
            leftIcon={<StopIcon />}
            disabled={isBusy}
            onClick={sheet.stopRecording}
          >
            {translate('Stop & preview')}
          </Button>
        </>
      );
    }
    const label = isVideo ? translate('Record video message') : translate('Record voice message');
    return (
      <Button
        ref={main}
        size="lg"
        leftIcon={isVideo ? <VideoIcon /> : <MicIcon />}
        disabled={isBusy}
        onClick={sheet.record}
      >
        {phase === 'starting' ? translate('Opening microphone…') : label}
      </Button>
    );
  }

  return (
    <Modal
      open={open}
      onClose={sheet.close}
      size="sm"
      initialFocus="panel"
      // A press beside the sheet must not cost what was said. A question of the browser that nobody answers must not
      // hold the app.
      dismissable={!recording && take === null && (phase === null || phase === 'starting')}
      title={take ? translate('Ready when you are') : translate('Make it personal')}
      description={
        take
          ? translate('Play it back before you send.')
          : translate('A little more you, in every message.')
      }
    >
      <TabBar
        label={translate('Recording mode')}
        tabs={Object.values(tabs)}
        selected={tabs[mode]}
        onSelect={({ id }) => sheet.setMode(id)}
        controls={STAGE}
        isDisabled={() => recording || take !== null || isBusy}
      />
      <div id={STAGE} role="tabpanel" className="recorder-stage" data-live={recording && !paused}>
        <p className="recorder-status" role="status">
          <b>{status}</b>
          {isVideo ? translate('Video message') : translate('Voice message')}
        </p>
        <div className="recorder-picture">{stage()}</div>
        <p className="recorder-time" dir="ltr">
          {formatVoiceClock(take ? take.duration : elapsed)}
        </p>
        <p className="recorder-hint">{hint}</p>
      </div>
      {error && (
        <p role="alert" dir="auto" className="recorder-error">
          {translateIfString(error)}
        </p>
      )}
      <div className="recorder-controls">{controls()}</div>
      <p className="recorder-foot">
        {phase === 'starting'
          ? translate('Your browser may ask for permission.')
          : translate('Nothing is sent until you choose Send.')}
      </p>
    </Modal>
  );
}
