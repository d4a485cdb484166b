import { type FormEvent, useId, useState } from 'react';
import {
  interestCalled,
  isPresetInterest,
  presetInterests,
  topicName,
  useExploreLabels,
} from '@/explore/labels';
import { formatNumber, translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { TextInput } from '@/ui/forms/TextInput';
import { CheckIcon, PlusIcon, XIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { isValidTopicLabel, MOST_TOPICS } from './exploreConsent';

interface InterestPickerProps {
  selection: readonly string[];
  onChange: (selection: string[]) => void;
  /** What was found in messages is shown alone; otherwise the interests that everybody is offered come first. */
  isFound: boolean;
}

export function InterestPicker({ selection, onChange, isFound }: InterestPickerProps) {
  const { labels } = useExploreLabels();
  const [custom, setCustom] = useState('');
  const headingId = useId();
  const isFull = selection.length >= MOST_TOPICS;
  const offered = isFound
    ? selection
    : [...presetInterests, ...selection.filter((topic) => !isPresetInterest(topic))];

  function toggle(topic: string) {
    if (selection.includes(topic)) onChange(selection.filter((other) => other !== topic));
    else if (!isFull) onChange([...selection, topic]);
  }

  function addCustomInterest(event: FormEvent) {
    event.preventDefault();
    // Topics travel in a list that commas divide.
    const topic = interestCalled(custom.trim().replaceAll(',', ' '));
    if (!isValidTopicLabel(topic)) {
      toast.error('Invalid interest name', 'Please enter a shorter name without special symbols.');
    } else if (isFull) {
      toast.error('Maximum 12 interests');
    } else {
      if (!selection.includes(topic)) onChange([...selection, topic]);
      setCustom('');
    }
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
          value={custom}
          onChange={({ target }) => setCustom(target.value)}
        />
        <Button
          type="submit"
          variant="secondary"
          leftIcon={<PlusIcon />}
          disabled={isFull || custom.trim() === ''}
        >
          {labels.add}
        </Button>
      </form>
    </>
  );
}
