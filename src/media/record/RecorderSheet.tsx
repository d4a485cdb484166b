/*
 * Draws the modal in which a voice or round video message is recorded, played back and sent. The
 * state lives in useRecorderSheet, whose result goes whole to the stage and to the controls, while
 * this component reads from it the title, the footer and what may close the sheet. Two facts steer
 * nearly everything here: whether there is a recording or a take, and which phase is under way.
 */
import '@/media/bubbles/media.css';
import '@/media/voice/voice.css';
import './recorder.css';
import { text } from '@/i18n/text';
import { translate, translateIfString, useLanguage } from '@/i18n/translate';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { MicIcon, VideoIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { RecorderControls } from './RecorderControls';
import { RecorderStage } from './RecorderStage';
import type { RecorderMode } from './recorderModes';
import { useRecorderSheet } from './useRecorderSheet';

interface ModeTab extends Tab {
  id: RecorderMode;
}

const tabs: Record<RecorderMode, ModeTab> = {
  voice: { id: 'voice', label: text('Voice'), icon: MicIcon },
  video: { id: 'video', label: text('Video'), icon: VideoIcon },
};
/**
 * Ties the tabs to the panel they control: TabBar and RecorderStage must get the same id.
 */
const STAGE = 'recorder-stage';

interface RecorderSheetProps extends SendTarget {
  open: boolean;
  onClose: () => void;
}

/** Records a voice or round video message, lets it be heard, and sends it. It belongs to one conversation. */
export function RecorderSheet(props: RecorderSheetProps) {
  // Another conversation gives another key, so React mounts a new Recorder and unmounts the old
  // one, which cancels its recording. Without the key, a take made for one conversation could be
  // sent to the next.
  return <Recorder key={`${props.dialogType} ${props.dialogId}`} {...props} />;
}

/**
 * What remains of the props is the SendTarget, which the hook passes on to the upload.
 */
function Recorder({ open, onClose, ...target }: RecorderSheetProps) {
  useLanguage();
  const sheet = useRecorderSheet(target, onClose);
  const { mode, phase, take, error, recording } = sheet;
  // Also true while the devices are still being opened, since `recording` turns true only
  // afterwards.
  const isEmpty = !recording && take === null;
  return (
    <Modal
      open={open}
      onClose={sheet.close}
      size="sm"
      initialFocus="panel"
      // A press beside the sheet must not cost what was said, and a question of the browser that nobody answers must
      // not hold the app.
      dismissable={isEmpty && (phase === null || phase === 'starting')}
      title={take ? translate('Ready when you are') : translate('Make it personal')}
      description={
        take
          ? translate('Play it back before you send.')
          : translate('A little more you, in every message.')
      }
      footer={
        <>
          {error && (
            <p role="alert" dir="auto" className="recorder-error">
              {translateIfString(error)}
            </p>
          )}
          <RecorderControls sheet={sheet} />
          <p className="recorder-note">
            {phase === 'starting'
              ? translate('Your browser may ask for permission.')
              : translate('Nothing is sent until you choose Send.')}
          </p>
        </>
      }
    >
      <LeaveQuestion
        // What is being sent goes on to its conversation.
        hasUnsaved={!isEmpty && phase !== 'sending'}
        description={translate('Your recording has not been sent.')}
      />
      <TabBar
        label={translate('Recording mode')}
        tabs={Object.values(tabs)}
        selected={tabs[mode]}
        onSelect={({ id }) => sheet.setMode(id)}
        controls={STAGE}
        isDisabled={() => !isEmpty || phase !== null}
      />
      <RecorderStage id={STAGE} sheet={sheet} />
    </Modal>
  );
}
