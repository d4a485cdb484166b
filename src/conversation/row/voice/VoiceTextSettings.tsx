/*
 * Asks for the spoken language and for a go-ahead before a recording is transcribed. The chosen
 * language is kept in the voice controls, and transcribe reads it from there, so nothing is passed
 * along with the press. Closing means asking for no question at all. When the server offers no
 * transcription, a warning appears and the button is disabled, while language and closing still
 * work.
 */
import { translate } from '@/i18n/translate';
import { SpokenLanguagePicker } from '@/media/voice/SpokenLanguagePicker';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import type { VoiceTextControls } from './useVoiceText';

/** Says where the recording goes before it is turned into text. */
export function VoiceTextSettings({ voice }: { voice: VoiceTextControls }) {
  // isAvailable is also true while the answer is pending, so the warning does not flash up before
  // the server has replied.
  const { language, isAvailable, chooseLanguage, ask, transcribe } = voice;
  return (
    <section className="voice-panel" aria-label={translate('Voice to text settings')}>
      <header className="voice-panel-head">
        <p className="voice-heading">
          <b>{translate('Voice to text')}</b>
          <small>{translate('Choose the language spoken in this recording')}</small>
        </p>
        <IconButton label={translate('Close settings')} size="sm" onClick={() => ask(null)}>
          <XIcon />
        </IconButton>
      </header>
      <SpokenLanguagePicker value={language} onChange={chooseLanguage} />
      <p className="voice-note">
        {translate(
          'Audio is sent to Gemini for transcription. The transcript is saved for everyone in this chat until the voice message is deleted.',
        )}
      </p>
      {!isAvailable && (
        <p className="voice-warning">{translate('Voice to text is currently unavailable.')}</p>
      )}
      <Button disabled={!isAvailable} onClick={() => void transcribe()}>
        {translate('Transcribe and share')}
      </Button>
    </section>
  );
}
