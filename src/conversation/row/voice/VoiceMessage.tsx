/*
 * Draws one voice message as a player, or as a line saying why it cannot be played, with its text
 * panels below. useMediaBubble supplies the sound and its loading state, and useVoiceText builds
 * on that for transcript and minutes. While any text panel is open, the player is kept in place of
 * an obstacle, because the buttons for the text live inside it. A recording that failed to send
 * gets a further button, and one that is lost gets neither player nor obstacle.
 */
import '@/media/voice/voice.css';
import { type ReactNode, useRef, useState } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { failedRecording } from '@/media/bubbles/failedRecording';
import { type MediaBubble, useMediaBubble } from '@/media/bubbles/useMediaBubble';
import { blobForObjectUrl } from '@/media/load/blobUrls';
import { savedName } from '@/media/load/savedName';
import { useRestsOnScreen } from '@/media/voice/useRestsOnScreen';
import { VoicePlayer } from '@/media/voice/VoicePlayer';
import { closedFileWords } from '@/messaging/decrypt/stateWords';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import {
  ChecklistIcon,
  DownloadIcon,
  EncryptedIcon,
  type IconComponent,
  RetryIcon,
  TranscriptIcon,
} from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { useVoiceText, type VoiceTextControls } from './useVoiceText';

/**
 * The panels are fetched when the first message needs them, so a chat with nothing written down
 * does without their code. The wrapper turns the named export into the default one that lazy
 * loading expects.
 */
const VoiceTextPanels = lazyPart(async () => ({
  default: (await import('./VoiceTextPanels')).VoiceTextPanels,
}));

interface LineProps {
  icon: IconComponent;
  children: string;
  /** Absent where there is nothing to be done. */
  onPress?: () => void;
}

/** Stands where there is nothing to play. */
function VoiceLine({ icon: Icon, children, onPress }: LineProps) {
  const content = (
    <>
      <span className="sound-button">
        <Icon className="not-filled" />
      </span>
      <span>{children}</span>
    </>
  );
  // Without something to do this is a paragraph, so keyboards and screen readers do not meet a
  // button that does nothing.
  return onPress ? (
    <button type="button" className="voice-line" onClick={onPress}>
      {content}
    </button>
  ) : (
    <p className="voice-line">{content}</p>
  );
}

/** What keeps a recording from being played, and what can be done about it. */
function findObstacle(
  { message, state, textState, url, retry }: MediaBubble,
  isUnplayable: boolean,
  onAsk: () => void,
  onRetry: () => void,
): ReactNode {
  // This comes before the loading states: one's own recording stays in the player while it is
  // being sent, whatever they say.
  if (message._status === 'sending') return null;
  // A locked file has no action, as pressing could not open it. The words depend on how far its
  // text has been decrypted.
  if (state === 'locked') {
    const words = closedFileWords(textState, text('Encrypted voice message'));
    return <VoiceLine icon={EncryptedIcon}>{words}</VoiceLine>;
  }
  if (state === 'deferred') {
    return (
      <VoiceLine icon={DownloadIcon} onPress={onAsk}>
        {translate('Tap to load voice message')}
      </VoiceLine>
    );
  }
  if (state === 'error') {
    return (
      <VoiceLine icon={RetryIcon} onPress={retry}>
        {translate('Voice message failed to load · retry')}
      </VoiceLine>
    );
  }
  // Two ways lead past this line: the media state is 'refused', or the player has reported that it
  // could not play. The download link below needs a url, so a refused file without one offers the
  // retry alone.
  if (state !== 'refused' && !isUnplayable) return null;
  return (
    <div className="voice-unplayable">
      <VoiceLine icon={RetryIcon} onPress={onRetry}>
        {translate('This voice format could not play · retry')}
      </VoiceLine>
      {url !== null && (
        <a
          className="icon-button icon-button-ghost icon-button-lg"
          href={url}
          download={savedName(message.fileName, blobForObjectUrl(url)?.type, 'voice')}
          aria-label={translate('Download')}
          title={translate('Download')}
        >
          <DownloadIcon />
        </a>
      )}
    </div>
  );
}

function TextButtons({ media, voice }: { media: MediaBubble; voice: VoiceTextControls }) {
  // A message without a server id has nothing to transcribe yet, so the buttons wait until it is
  // stored.
  if (!voice.isStored) return null;
  const { isTranscriptShown, transcribing, writing, minutes, areMinutesShown, failure } = voice;
  const isThere = media.url !== null;
  // Minutes can be reached without the sound. With url null but minutes delivered by the server,
  // the transcript button is absent and this one is still there.
  const hasMinutesArea =
    isThere || isTranscriptShown || minutes !== null || voice.question === 'minutes' || failure;
  return (
    <>
      {isThere && transcribing === null && (
        <IconButton
          label={
            isTranscriptShown ? translate('Hide transcript') : translate('Turn voice into text')
          }
          aria-pressed={isTranscriptShown}
          size="lg"
          onClick={voice.toggleTranscript}
        >
          <TranscriptIcon size={20} />
        </IconButton>
      )}
      {(hasMinutesArea || writing !== null) && (
        <IconButton
          label={translate('Meeting minutes')}
          aria-expanded={minutes !== null && areMinutesShown}
          size="lg"
          disabled={voice.isBusy}
          onClick={() => void voice.toggleMinutes()}
        >
          {writing !== null ? <Spinner size={20} /> : <ChecklistIcon size={20} />}
        </IconButton>
      )}
    </>
  );
}

/** A voice message: to be heard, and to be read. */
export function VoiceMessage({ message }: { message: ChatMessage }) {
  useLanguage();
  const root = useRef<HTMLDivElement>(null);
  const rests = useRestsOnScreen(root);
  const media = useMediaBubble(message);
  const voice = useVoiceText(media, rests);
  const [isUnplayable, setUnplayable] = useState(false);
  // Remembers a press made before there was sound. It lasts until the player reports that it has
  // started, so later loads do not play by themselves.
  const [startsAtOnce, setStartsAtOnce] = useState(false);
  const failed = failedRecording(message);

  // Known text counts only while it is shown. A message with a hidden transcript and nothing else
  // open is drawn as a plain one, and its panels are not mounted.
  const isActive =
    voice.isBusy ||
    voice.question !== null ||
    voice.failure !== null ||
    (voice.transcript !== null && voice.isTranscriptShown) ||
    (voice.minutes !== null && voice.areMinutesShown);
  // The wish to play is noted along with the load, so one press is enough for both.
  const askToHear = () => {
    setStartsAtOnce(true);
    media.load();
  };
  // The mark has to go as well. If it stayed, findObstacle would still report the format as
  // unplayable after a successful load.
  const retry = () => {
    setUnplayable(false);
    media.retry();
  };
  const obstacle = isActive ? null : findObstacle(media, isUnplayable, askToHear, retry);
  // False becomes undefined for data-voice-active, because React writes false into a data
  // attribute as a word, and a selector for the attribute would still match.
  return (
    <div
      ref={root}
      className="voice-message"
      data-voice-active={voice.isBusy || undefined}
      data-plain={!isActive && message._status !== 'failed' ? '' : undefined}
    >
      {!failed?.isLost &&
        (obstacle ?? (
          <VoicePlayer
            media={media}
            startsAtOnce={startsAtOnce}
            onAsk={askToHear}
            onStarted={() => setStartsAtOnce(false)}
            onRefused={() => setUnplayable(true)}
          >
            <TextButtons media={media} voice={voice} />
          </VoicePlayer>
        ))}
      {isActive && <VoiceTextPanels voice={voice} />}
      {failed && (
        <button type="button" className="voice-retry" onClick={failed.onPress}>
          <failed.Icon size={16} className="shrink-0" />
          {failed.label}
        </button>
      )}
    </div>
  );
}
