/*
 * Edits the writing instructions, either by picking a preset tone or by typing. A preset is just
 * text copied into the draft's `style`, where it can be changed further.
 */
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import type { AdvisorPreferences } from './advisorPreferences';
import { CountedText } from './CountedText';
import { writingStyles } from './writingStyles';

/**
 * The count below spells this limit out as 1,000, so both must change together.
 */
const LONGEST_STYLE = 1000;

interface StyleSectionProps {
  draft: AdvisorPreferences;
  onChange: (fields: Partial<AdvisorPreferences>) => void;
}

/**
 * No chosen preset is remembered: a chip is pressed while `style` equals its translated
 * instructions exactly, and editing one character releases it.
 */
export function StyleSection({ draft: { style }, onChange }: StyleSectionProps) {
  useLanguage();
  return (
    <>
      <h3>{translate('Find your voice')}</h3>
      <p>{translate('Start with a tone, then make it your own.')}</p>
      <div className="advisor-styles">
        {writingStyles.map(({ name, instructions }) => (
          <button
            key={name}
            type="button"
            className="chip"
            aria-pressed={style === translate(instructions)}
            onClick={() => onChange({ style: translate(instructions) })}
          >
            {translate(name)}
          </button>
        ))}
      </div>
      <CountedText
        label={translate('Writing instructions')}
        rows={6}
        longest={LONGEST_STYLE}
        count={`${formatNumber(style.length)} / 1,000`}
        value={style}
        onChange={(next) => onChange({ style: next })}
      />
    </>
  );
}
