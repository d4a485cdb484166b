/*
 * Offers the language of a recording as a row of chips, with the less common ones in a second row
 * that opens on demand. The chosen code belongs to the parent: a press only reports it through
 * `onChange`, and the chips light up from `value`. Only whether the second row is open is kept
 * here.
 */
import { useId, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { ChevronDownIcon } from '@/ui/icons';
import { extraSpokenLanguages, nameOfLanguage } from './spokenLanguages';

interface SpokenLanguagePickerProps {
  /** A code, or `auto`. */
  value: string;
  /**
   * Also called when the chip that is already chosen is pressed.
   */
  onChange: (value: string) => void;
}

/** What is spoken in a recording: the letters of the transcript follow from it. */
export function SpokenLanguagePicker({ value, onChange }: SpokenLanguagePickerProps) {
  useLanguage();
  const id = useId();
  const [isOpen, setOpen] = useState(false);
  // A language from the second row is named on the chip that opens it, so the choice can be seen
  // while the row is closed.
  const isExtra = extraSpokenLanguages.some((code) => code === value);
  // Builds the chips of both rows. Without a `meaning` there is no `aria-label`, and the visible
  // text is the name.
  const choice = (code: string, label: string, meaning?: string) => (
    <button
      key={code}
      type="button"
      className="chip"
      aria-pressed={value === code}
      aria-label={meaning && `${label} · ${meaning}`}
      onClick={() => onChange(code)}
    >
      {label}
    </button>
  );
  // The second row stays in the page while closed, so `aria-controls` has an element to point to,
  // but its chips are made only when it opens. Choosing one does not close it.
  return (
    <div className="spoken-language">
      <p className="voice-heading">
        <b>{translate('Spoken language')}</b>
        <small>{translate('Choose how Osmire listens')}</small>
      </p>
      <fieldset aria-label={translate('Spoken language')} className="voice-choices">
        {choice('auto', translate('Auto'), translate('Detect automatically'))}
        {choice('fa', 'فارسی')}
        {choice('en', 'English')}
        <button
          type="button"
          className="chip"
          aria-expanded={isOpen}
          aria-controls={id}
          data-chosen={isExtra || undefined}
          onClick={() => setOpen(!isOpen)}
        >
          {isExtra ? nameOfLanguage(value) : translate('More languages')}
          <ChevronDownIcon size={14} />
        </button>
      </fieldset>
      <fieldset
        id={id}
        aria-label={translate('More spoken languages')}
        className="voice-choices"
        hidden={!isOpen}
      >
        {isOpen && extraSpokenLanguages.map((code) => choice(code, nameOfLanguage(code)))}
      </fieldset>
      <p className="voice-note">
        {value === 'auto'
          ? translate('Auto detects speech from the audio, including mixed languages.')
          : translate('This guides the writing script. Spoken words are not translated.')}
      </p>
    </div>
  );
}
