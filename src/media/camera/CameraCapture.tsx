/*
 * Lays out the camera window: the live picture, a bar with the close button and recording time, a
 * status line, the shutter and the flip button. useCamera holds the stream and all state; this
 * component hands its video ref to the element and connects the shutter's tap, hold, release and
 * cancel to the hook's methods. The picture's first data is reported back through showsPicture,
 * and only then does isReady enable the shutter. Closing works through open alone, which makes the
 * hook let go of the camera.
 */
import './camera.css';
import { translate, translateIfString, useLanguage } from '@/i18n/translate';
import { formatClock } from '@/media/player/formatClock';
import { useBackHandler } from '@/page/useBackHandler';
import { useBusy } from '@/page/useBusy';
import { IconButton } from '@/ui/controls/IconButton';
import { FlipCameraIcon, XIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { Shutter } from './Shutter';
import { useCamera } from './useCamera';

const BACK_PRIORITY = 600;

interface CameraCaptureProps {
  open: boolean;
  onClose: () => void;
  /** A photo or a video. The camera closes after it. */
  onCapture: (file: File) => void;
}

/** Takes a photo or a video on the whole window. */
export function CameraCapture({ open, onClose, onCapture }: CameraCaptureProps) {
  useLanguage();
  // Runs for a photo and a video alike. The file is handed over before the window closes, so the
  // owner has it by the time onClose is called.
  const camera = useCamera(open, (file) => {
    onCapture(file);
    onClose();
  });
  const { video, isReady, isMirrored, seconds, status } = camera;
  // Compared with null because a recording starts at 0 seconds, which a plain truth test would
  // take for no recording.
  const isRecording = seconds !== null;
  useBackHandler(open, onClose, BACK_PRIORITY);
  useBusy('camera', open);

  return (
    <Modal
      open={open}
      onClose={onClose}
      bare
      initialFocus="panel"
      // The backdrop and the handle of a sheet have no place here.
      dismissable={false}
      ariaLabel={translate('Camera')}
      className="camera"
    >
      <LeaveQuestion
        hasUnsaved={isRecording}
        description={translate('Your recording has not been sent.')}
      />
      <video
        ref={video}
        className="camera-picture"
        data-mirrored={isMirrored || undefined}
        autoPlay
        muted
        playsInline
        onLoadedData={camera.showsPicture}
      />
      <div className="camera-bar">
        <IconButton size="lg" label={translate('Close camera')} onClick={onClose}>
          <XIcon />
        </IconButton>
        {isRecording && (
          <p className="camera-badge">
            <b>{translate('REC')}</b>
            <bdi>{formatClock(seconds)}</bdi>
          </p>
        )}
      </div>
      {status && (
        <p role="status" dir="auto" className="camera-status">
          {translateIfString(status)}
        </p>
      )}
      <div className="camera-foot">
        <p>{translate('Tap for photo · hold for video')}</p>
        <div>
          <Shutter
            isReady={isReady}
            isRecording={isRecording}
            onPhoto={camera.takeCameraPhoto}
            onHold={camera.startCameraRecording}
            onRelease={camera.finishCameraRecording}
            onCancel={camera.discardRecording}
          />
          <IconButton
            size="lg"
            label={translate('Flip camera')}
            disabled={isRecording}
            onClick={camera.flip}
          >
            <FlipCameraIcon />
          </IconButton>
        </div>
      </div>
    </Modal>
  );
}
