/*
 * Offers the languages as a radio group and switches as soon as one is picked. The checked radio
 * follows the language in use and not the click, so a choice that setLanguage refuses leaves the
 * old one checked and brings up an alert. The Persian texts are fetched when the page opens, ahead
 * of a possible switch.
 */
import './languageSettings.css';
import { useEffect, useId, useState } from 'react';
import { type Language, loadPersian, setLanguage, translate, useLanguage } from '@/i18n/translate';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { CheckIcon } from '@/ui/icons';

/** Each is named in itself, for those who read no other. */
const languages: readonly { id: Language; name: string; detail: string; dir: 'ltr' | 'rtl' }[] = [
  { id: 'en', name: 'English', detail: 'English', dir: 'ltr' },
  { id: 'fa', name: 'فارسی', detail: 'Persian', dir: 'rtl' },
];

export function LanguageSettings() {
  // Both the checked radio and the tick derive from this value. Each name also carries its own
  // lang and dir, so it is read and laid out properly whatever language the page is in.
  const current = useLanguage();
  // Radios with the same name exclude each other across the page, so a generated name keeps this
  // group apart from others.
  const group = useId();
  // Set to the opposite of what setLanguage returns, so a later choice that succeeds also takes
  // the alert away.
  const [hasFailed, setHasFailed] = useState(false);
  // A failed fetch is ignored here because this is only a head start; without the catch it would
  // surface as an unhandled rejection.
  useEffect(() => {
    // Nobody who switches should see English in between.
    loadPersian().catch(() => undefined);
  }, []);
  return (
    <SettingsSection
      title={translate('App language')}
      description={translate('Choose the language used throughout Osmire.')}
    >
      <div role="radiogroup" aria-label={translate('App language')} className="languages">
        {languages.map(({ id, name, detail, dir }) => (
          <label key={id}>
            <input
              type="radio"
              name={group}
              aria-label={name}
              checked={id === current}
              onChange={() => setHasFailed(!setLanguage(id))}
            />
            <span lang={id} dir={dir}>
              {name}
              <small lang="en">{detail}</small>
            </span>
            {id === current && <CheckIcon size={20} />}
          </label>
        ))}
      </div>
      {hasFailed && (
        <p role="alert" className="text-danger text-sm">
          {translate(
            'Language preference could not be saved. Allow browser storage and try again.',
          )}
        </p>
      )}
      <p className="set-detail">
        {translate(
          'Your choice is remembered in this browser. Messages and your board content keep their original language.',
        )}
      </p>
    </SettingsSection>
  );
}
