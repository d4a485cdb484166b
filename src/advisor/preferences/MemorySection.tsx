/*
 * Edits the two texts the advisor keeps, facts and names to anonymize, and offers to erase both.
 * Typing only changes the caller's draft through `onChange`, whereas erasing calls `onErase` after
 * a second click confirms it. The only state held here is whether that question is open.
 */
import { useState } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Notice } from '@/ui/controls/Notice';
import { AlertIcon, TrashIcon } from '@/ui/icons';
import type { AdvisorPreferences } from './advisorPreferences';
import { CountedText } from './CountedText';

/**
 * Counted like `value.length`, in UTF-16 units, so many emoji take two or more of the 6000.
 */
const LONGEST_FACTS = 6000;
const LONGEST_NAMES = 3000;

interface MemorySectionProps {
  draft: AdvisorPreferences;
  onChange: (fields: Partial<AdvisorPreferences>) => void;
  /** Gives whether it is done. */
  onErase: () => Promise<boolean>;
}

/**
 * For 1500 characters of facts this puts 1500 before the slash and 6000 after it, each formatted
 * by `formatNumber`.
 */
const countOf = (value: string, longest: number) =>
  `${formatNumber(value.length)} / ${formatNumber(longest)}`;

/** What the advisor remembers, and whom it must not name. */
export function MemorySection({ draft, onChange, onErase }: MemorySectionProps) {
  useLanguage();
  // While true, the warning with its two buttons stands in place of the erase button, so a single
  // click cannot erase anything.
  const [isAsking, setAsking] = useState(false);
  const { facts, entities } = draft;
  return (
    <>
      <h3>{translate('A little context goes a long way')}</h3>
      <p>{translate('Keep useful facts and names here. You can edit or erase them anytime.')}</p>
      <CountedText
        label={translate('What should it remember?')}
        placeholder={translate('Goals, preferences, commitments, or ongoing projects…')}
        rows={4}
        longest={LONGEST_FACTS}
        count={countOf(facts, LONGEST_FACTS)}
        value={facts}
        onChange={(next) => onChange({ facts: next })}
      />
      <CountedText
        label={translate('Names to anonymize')}
        placeholder={translate(
          'Names to replace with anonymous tokens before sharing. One per line…',
        )}
        rows={4}
        longest={LONGEST_NAMES}
        count={countOf(entities, LONGEST_NAMES)}
        value={entities}
        onChange={(next) => onChange({ entities: next })}
      />
      {isAsking ? (
        <Notice
          tone="danger"
          icon={<AlertIcon />}
          title={translate('Erase remembered facts and people? This cannot be undone.')}
          actions={
            <>
              <Button
                size="sm"
                variant="danger"
                onClick={async () => {
                  // The question closes only when erasing succeeded. On false it stays open for
                  // another try, and the dialog around it shows the failure in its footer.
                  if (await onErase()) setAsking(false);
                }}
              >
                {translate('Erase memory')}
              </Button>
              <Button size="sm" variant="secondary" onClick={() => setAsking(false)}>
                {translate('Keep memory')}
              </Button>
            </>
          }
        />
      ) : (
        <Button
          variant="ghost"
          className="justify-self-start text-danger"
          leftIcon={<TrashIcon />}
          onClick={() => setAsking(true)}
        >
          {translate('Erase memory…')}
        </Button>
      )}
    </>
  );
}
