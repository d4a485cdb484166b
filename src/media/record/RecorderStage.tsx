/*
 * Shows the state of the recorder as a tab panel: a status, a picture, a time and a hint. A held
 * take comes before everything else, then a running recording, then the invitation to begin. The
 * picture is accordingly the player, the level bars of a voice, the live camera or a placeholder.
 */
import { type CSSProperties, useCallback } from 'react';
import { translate } from '@/i18n/translate';
import { formatVoiceClock } from '@/media/voice/formatVoiceClock';
import { VideoIcon } from '@/ui/icons';
import { recordingLimitLabel, recordingLimitSeconds } from './recorderModes';
import { TakePlayer } from './TakePlayer';
import type { RecorderState } from './useRecorderSheet';

/**
 * Gives the status first and the hint second. The take is asked about first, since `recording` is
 * false by then and would lead to the invitation.
 */
function describe({ take, recording, paused, elapsed, mode }: RecorderState): [string, string] {
  if (take) {
    return [translate('PREVIEW'), translate('Take a listen. Keep it, or try another take.')];
  }
  if (!recording) {
    const limit = translate(recordingLimitLabel[mode]);
    return [translate('YOUR MOMENT'), translate('{0} · Preview before sending', [limit])];
  }
  // A video at 45 seconds has 60 - 45 = 15 left. The clock may pass the limit before the stop
  // takes effect, so the rest is kept from falling below zero.
  const remaining = formatVoiceClock(Math.max(0, recordingLimitSeconds[mode] - elapsed));
  return [
    paused ? translate('PAUSED') : translate('RECORDING'),
    translate('{0} remaining · Stop to preview', [remaining]),
  ];
}

function LivePicture({ getStream }: Pick<RecorderState, 'getStream'>) {
  // Set anew whenever the sheet is drawn, the picture would never begin.
  const show = useCallback(
    (video: HTMLVideoElement | null) => {
      // React calls this with null when the element goes.
      if (video) video.srcObject = getStream();
    },
    [getStream],
  );
  // Muted, or the microphone would pick up its own sound from the loudspeaker.
  return <video ref={show} className="recorder-frame recorder-mirror" autoPlay muted playsInline />;
}

function Picture({ sheet }: { sheet: RecorderState }) {
  const { take, mode, recording, levels, getStream } = sheet;
  if (take) return <TakePlayer take={take} />;
  if (mode === 'voice') {
    return (
      <div className="recorder-levels" aria-hidden="true">
        {levels.map((level, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: each bar is a place, through which the readings move
          <i key={index} style={{ '--level': level } as CSSProperties} />
        ))}
      </div>
    );
  }
  // The stream is stored before `recording` turns true, so it is there when the element mounts.
  if (recording) return <LivePicture getStream={getStream} />;
  return (
    <div className="recorder-frame">
      <VideoIcon size={40} />
    </div>
  );
}

/** What is recorded at the moment, or was. */
export function RecorderStage({ id, sheet }: { id: string; sheet: RecorderState }) {
  const { take, recording, paused, elapsed, mode } = sheet;
  const [status, hint] = describe(sheet);
  return (
    <div id={id} role="tabpanel" className="recorder-stage" data-live={recording && !paused}>
      <p className="recorder-status" role="status">
        <b>{status}</b>
        {mode === 'video' ? translate('Video message') : translate('Voice message')}
      </p>
      <div className="recorder-picture">
        <Picture sheet={sheet} />
      </div>
      <p className="recorder-time">
        {formatVoiceClock(take ? Math.round(take.duration) : elapsed)}
      </p>
      <p className="recorder-note">{hint}</p>
    </div>
  );
}
