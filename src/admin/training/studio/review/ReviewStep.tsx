/*
 * Lists the training examples with filters, lets the reader pick which ones are used, and opens
 * one at a time for review. The list, its filter and its paging come from useTrainingRecords
 * through `list`, and the selection belongs to the parent; only the open example is state of this
 * component. A filter change clears the selection and the open example before the new filter sets
 * off a loading. ExampleReview reports back through callbacks: a changed record replaces the open
 * one, a judgement closes it and empties the selection, and a rewording empties the selection
 * only.
 */
import { useState } from 'react';
import { StudioStep } from '@/admin/training/studio/StudioStep';
import type { Actions } from '@/admin/training/studio/useActions';
import type { RecordFilter } from '@/admin/training/trainingApi';
import { trainingTopics } from '@/admin/training/trainingTopics';
import { reviewStatuses, type TrainingRecord, trainingDomains } from '@/contract/training';
import { translate } from '@/i18n/translate';
import { leaveThen } from '@/page/backNavigation';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { FormField } from '@/ui/forms/FormField';
import { ExampleCard } from './ExampleCard';
import { ExampleReview } from './ExampleReview';
import { statusLabels } from './recordTexts';
import type { TrainingRecords } from './useTrainingRecords';

/**
 * Value is the type of the keys, so a filter of numbers gets numbers back although a select
 * element only deals in strings.
 */
interface FilterFieldProps<Value extends string | number> {
  label: string;
  /**
   * The empty string means no restriction and belongs to the "All" option.
   */
  value: Value | '';
  /**
   * Pairs of key and label that is already translated. The keys must differ as strings, because
   * the choice is found again by its string form.
   */
  options: readonly (readonly [value: Value, label: string])[];
  onChange: (value: Value | '') => void;
}

/**
 * Turns the string of the select back into the typed key by comparing it with String(key). With
 * the quality options, '3' finds the pair that starts with 3 and hands on the number 3; '' matches
 * no pair and is handed on as ''. Because of ?? rather than ||, a key of 0 would survive.
 */
function FilterField<Value extends string | number>(props: FilterFieldProps<Value>) {
  const { label, value, options, onChange } = props;
  return (
    <FormField label={label}>
      <select
        className="field"
        value={value}
        onChange={({ target }) =>
          onChange(options.find(([key]) => String(key) === target.value)?.[0] ?? '')
        }
      >
        <option value="">{translate('All')}</option>
        {options.map(([key, name]) => (
          <option key={key} value={key}>
            {name}
          </option>
        ))}
      </select>
    </FormField>
  );
}

interface OpenExample {
  record: TrainingRecord;
  /** Another one begins anew, without what was written into the one before. */
  key: number;
  /**
   * Rises with each press on a card's review action, also when the same example is already open
   * and its key stays. ExampleReview gets it as a prop and can so notice a repeated press.
   */
  request: number;
}

interface ReviewStepProps {
  id: string;
  list: TrainingRecords;
  /**
   * Ids in the order they were chosen; a newly used example goes to the end.
   */
  selection: readonly TrainingRecord['id'][];
  /**
   * Takes the whole new selection, not a difference.
   */
  onSelect: (ids: readonly TrainingRecord['id'][]) => void;
  actions: Actions;
  /** Also while the selected examples are being used. */
  isBusy: boolean;
}

export function ReviewStep(props: ReviewStepProps) {
  const { id, list, selection, onSelect, actions, isBusy } = props;
  const { records, filter, isLoading, hasFailed, nextCursor, load } = list;
  const [open, setOpen] = useState<OpenExample | null>(null);

  // Everything happens inside the callback for leaveThen, so the selection, the open example and
  // the filter stay as they are until leaveThen calls it. "Try again" passes an empty part: the
  // spread still builds a new filter object, and that new identity is enough to make the effect in
  // useTrainingRecords load again.
  function change(part: RecordFilter) {
    leaveThen(() => {
      onSelect([]);
      setOpen(null);
      // The status line shows a loading failure only while actions.status is empty, so a leftover
      // message would hide it.
      actions.say('');
      list.setFilter({ ...filter, ...part });
    });
  }

  // Opens an example, or calls again on the one that is open. Pressing A, A, then B from a closed
  // state gives key 1 with request 1, key 1 with request 2, then key 3 with request 3. The
  // unchanged key keeps the component and its input on the second press, while the new key mounts
  // a fresh one for B.
  function review(record: TrainingRecord) {
    const request = (open?.request ?? 0) + 1;
    // The revision number counts too: if the card holds another revision than the open example,
    // the review begins anew. With nothing open the first comparison is already false, and a true
    // result tells the compiler that `open` is not null.
    const isSame =
      open?.record.id === record.id && open.record.revision_number === record.revision_number;
    if (isSame) setOpen({ ...open, request });
    else leaveThen(() => setOpen({ record, key: request, request }));
  }

  return (
    <StudioStep
      id={id}
      number={2}
      title={translate('Check the questions and answers')}
      text={translate(
        'Open each example. Check that the answer is correct and contains no private details, then approve it. Only approved examples can be used.',
      )}
    >
      <div className="train-filters">
        <FilterField
          label={translate('Topic')}
          value={filter.domain}
          options={trainingDomains.map((key) => [key, translate(trainingTopics[key])])}
          onChange={(domain) => change({ domain })}
        />
        <FilterField
          label={translate('Status')}
          value={filter.status}
          options={reviewStatuses.map((key) => [key, translate(statusLabels[key])])}
          onChange={(status) => change({ status })}
        />
        <FilterField
          label={translate('Minimum quality')}
          value={filter.score}
          options={[1, 2, 3, 4, 5].map((score) => [score, translate('{0} / 5', [score])])}
          onChange={(score) => change({ score })}
        />
      </div>
      <p role="status" className="text-sm empty:hidden">
        {actions.status || (hasFailed && translate('Could not load training records.'))}
      </p>
      {isLoading && <p className="set-detail">{translate('Loading your examples…')}</p>}
      {hasFailed && !isLoading && (
        <Button variant="secondary" className="justify-self-start" onClick={() => change({})}>
          {translate('Try again')}
        </Button>
      )}
      {records.length > 0 && (
        <div className="train-examples">
          {records.map((record) => (
            <ExampleCard
              key={record.id}
              record={record}
              isUsed={selection.includes(record.id)}
              isOpen={open?.record.id === record.id}
              disabled={isBusy || isLoading}
              onUse={(isUsed) => {
                // Taking the id out first keeps it from appearing twice. With [1, 2] selected,
                // using 1 again gives [2, 1], and no longer using it gives [2].
                const others = selection.filter((each) => each !== record.id);
                onSelect(isUsed ? [...others, record.id] : others);
              }}
              onReview={() => review(record)}
            />
          ))}
        </div>
      )}
      {records.length === 0 && !isLoading && !hasFailed && (
        <EmptyState
          title={translate('No examples to review yet')}
          description={translate(
            'Choose a conversation in step 1 to create examples, or change the filters above.',
          )}
        />
      )}
      {nextCursor !== null && (
        <Button
          variant="secondary"
          className="justify-self-center"
          disabled={isBusy || isLoading}
          onClick={() => actions.run(() => load(nextCursor))}
        >
          {translate('Load more')}
        </Button>
      )}
      {open && (
        <ExampleReview
          key={open.key}
          record={open.record}
          request={open.request}
          actions={actions}
          isBusy={isBusy}
          onChanged={(record) =>
            // Another filter may have closed it meanwhile.
            setOpen((now) => (now?.record.id === record.id ? { ...now, record } : now))
          }
          onJudged={() => {
            // The judged example closes without leaveThen, since its review has ended.
            setOpen(null);
            onSelect([]);
          }}
          onReworded={() => onSelect([])}
          reload={load}
        />
      )}
    </StudioStep>
  );
}
