/*
 * Puts the written side of a voice message together: the transcript question, the minutes, a
 * failure, the progress and the transcript itself. It keeps no state; the voice controls decide
 * which parts appear, and presses return to them. A running transcription takes the place of both
 * minutes and transcript, even when it was started for the sake of minutes.
 */
import { localDigits, translate } from '@/i18n/translate';
import { TranscriptCard } from '@/media/voice/transcript/TranscriptCard';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { MeetingMinutes } from './MeetingMinutes';
import type { VoiceTextControls } from './useVoiceText';
import { VoiceTextSettings } from './VoiceTextSettings';

/** What a voice message says in writing, and the way to that. */
export function VoiceTextPanels({ voice }: { voice: VoiceTextControls }) {
  const { transcribing, transcript, isTranscriptShown, minutes, areMinutesShown, failure } = voice;
  // Hiding keeps the text, so having a transcript is not enough to show it.
  const hasTranscript = transcript !== null && isTranscriptShown;
  // A failure waits until nothing is running. Its button passes on the kind that failed, so a
  // failed transcript leads back to its own settings and failed minutes to theirs.
  return (
    <>
      {voice.question === 'transcript' && <VoiceTextSettings voice={voice} />}
      {transcribing === null && <MeetingMinutes voice={voice} />}
      {failure !== null && !voice.isBusy && (
        <div role="alert" className="voice-panel voice-failure">
          <span>{failure.message}</span>
          <Button variant="subtle" size="sm" onClick={() => voice.ask(failure.kind)}>
            {translate('Try again')}
          </Button>
        </div>
      )}
      {transcribing !== null && (
        <div role="status" className="voice-panel voice-progress">
          <span>{transcribing.status || translate('Working…')}</span>
          <bdi>{localDigits(`${transcribing.percent}%`)}</bdi>
          <IconButton label={translate('Cancel transcription')} size="sm" onClick={voice.cancel}>
            <XIcon />
          </IconButton>
          <i style={{ inlineSize: `${transcribing.percent}%` }} />
        </div>
      )}
      {hasTranscript && transcribing === null && (
        <TranscriptCard
          transcript={transcript}
          onHide={voice.toggleTranscript}
          onRunAgain={() => voice.ask('transcript')}
        />
      )}
      {(hasTranscript || (minutes !== null && areMinutesShown)) && (
        <p className="voice-note">
          {translate(
            'Saved as text in this chat. Osmire AI and Mind Map can use it when you allow access to this conversation.',
          )}
        </p>
      )}
    </>
  );
}
