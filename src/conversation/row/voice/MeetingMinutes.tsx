/*
 * Shows the minutes of one voice message in one of four ways: being written, asking for
 * permission, ready to read, or nothing at all. Which one it is comes from the voice controls
 * handed in; no state of its own decides it. Presses go back through the same controls, and their
 * next values choose the next panel. Progress comes before an open question, and a question comes
 * before finished minutes.
 */
import { translate } from '@/i18n/translate';
import { SpokenLanguagePicker } from '@/media/voice/SpokenLanguagePicker';
import { needsAccountConsent, useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { LazyMarkdownReader } from '@/tools/markdown/LazyMarkdownReader';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { CopyIcon, XIcon } from '@/ui/icons';
import type { VoiceTextControls } from './useVoiceText';

function MinutesQuestion({ voice }: { voice: VoiceTextControls }) {
  // The selector goes to the store hook, so the words on the button follow the settings while the
  // question is open.
  const asksForAll = useAiSettingsStore(needsAccountConsent);
  return (
    <section className="voice-panel" aria-label={translate('Meeting minutes')}>
      <SpokenLanguagePicker value={voice.language} onChange={voice.chooseLanguage} />
      <p className="voice-note">
        {translate(
          'Create minutes from this voice message. Audio and transcript are sent to the configured AI provider. The transcript and minutes are saved for everyone in this chat until the voice message is deleted.',
        )}
      </p>
      <Button onClick={() => void voice.allowMinutes()}>
        {translate(
          asksForAll ? 'Enable in all chats' : 'Allow AI for this chat and create minutes',
        )}
      </Button>
    </section>
  );
}

/** What was decided in a recording, or the way to find out. */
export function MeetingMinutes({ voice }: { voice: VoiceTextControls }) {
  const { question, writing, minutes, areMinutesShown, cancel, renewMinutes } = voice;
  const { copy } = useCopyText('Copied', 'Could not copy meeting minutes');
  // Earlier minutes may still be held while new ones are written. Asking for progress first hides
  // them meanwhile. Cancelling brings them back unless a new transcript has cleared them, since
  // cancel ends the progress and leaves the minutes alone.
  if (writing !== null) {
    return (
      <div role="status" className="voice-panel voice-progress">
        <Spinner size={16} />
        <span>{writing}</span>
        <IconButton label={translate('Cancel meeting minutes')} size="sm" onClick={cancel}>
          <XIcon />
        </IconButton>
      </div>
    );
  }
  if (question === 'minutes') return <MinutesQuestion voice={voice} />;
  // Minutes can be known and yet closed, so both are asked. With text held and areMinutesShown
  // false, nothing is drawn and the text waits for the next toggle.
  if (minutes === null || !areMinutesShown) return null;
  return (
    <section className="voice-panel" aria-label={translate('Meeting minutes')}>
      <header className="voice-panel-head">
        <p className="voice-heading">
          <b>{translate('Meeting minutes')}</b>
        </p>
        <IconButton
          label={translate('Copy meeting minutes')}
          size="sm"
          onClick={() => void copy(minutes)}
        >
          <CopyIcon />
        </IconButton>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it */}
      <div className="minutes-text" tabIndex={0}>
        <LazyMarkdownReader content={minutes} isBubble allowRemoteImages={false} />
      </div>
      <footer className="voice-buttons">
        <Button variant="ghost" size="sm" onClick={() => void renewMinutes()}>
          {translate('Run again')}
        </Button>
      </footer>
    </section>
  );
}
