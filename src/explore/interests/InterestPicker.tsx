import { type FormEvent, useId } from 'react';
import { isPresetInterest, presetInterests, topicName, useExploreLabels } from '@/explore/labels';
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import { CheckIcon, PlusIcon, XIcon } from '@/ui/icons';
import { MOST_TOPICS } from './exploreConsent';
import { withInterest } from './withInterest';

interface InterestPickerProps {
  selection: readonly string[];
  /** What stands in the field for others. */
  typed: string;
  onChange: (change: { selection?: string[]; typed?: string }) => void;
  /** What was found in messages is shown alone; otherwise the interests that everybody is offered come first. */
  isFound: boolean;
}

export function InterestPicker({ selection, typed, onChange, isFound }: InterestPickerProps) {
  const { labels } = useExploreLabels();
  const headingId = useId();
  const isFull = selection.length >= MOST_TOPICS;
  const offered = isFound
    ? selection
    : [...presetInterests, ...selection.filter((topic) => !isPresetInterest(topic))];

  function toggle(topic: string) {
    if (selection.includes(topic)) {
      onChange({ selection: selection.filter((other) => other !== topic) });
    } else if (!isFull) onChange({ selection: [...selection, topic] });
  }

  function addCustomInterest(event: FormEvent) {
    event.preventDefault();
    const next = withInterest(selection, typed);
    if (next !== null) onChange({ selection: next, typed: '' });
  }

  return (
    <>
      <section aria-labelledby={headingId}>
        <header className="interests-head">
          <h3 id={headingId}>
            {isFound
              ? translate('Local topics from your chats')
              : translate('Your Selected Topics')}
          </h3>
          <span>{`(${formatNumber(selection.length)}/${formatNumber(MOST_TOPICS)})`}</span>
        </header>
        {offered.length === 0 && <p className="text-muted">{translate('No results')}</p>}
        <div className="interest-list">
          {offered.map((topic) => {
            const isSelected = selection.includes(topic);
            return (
              <button
                key={topic}
                type="button"
                className="interest"
                aria-pressed={isSelected}
                onClick={() => toggle(topic)}
              >
                {isSelected && <CheckIcon />}
                {topicName(topic, labels)}
                {isSelected && !isPresetInterest(topic) && <XIcon />}
              </button>
            );
          })}
        </div>
      </section>
      <form className="add-interest" onSubmit={addCustomInterest}>
        <TextInput
          aria-label={labels.custom}
          placeholder={labels.custom}
          maxLength={60}
          value={typed}
          onChange={({ target }) => onChange({ typed: target.value })}
        />
        <Button
          type="submit"
          variant="secondary"
          leftIcon={<PlusIcon />}
          disabled={isFull || typed.trim() === ''}
        >
          {labels.add}
        </Button>
      </form>
    </>
  );
}
