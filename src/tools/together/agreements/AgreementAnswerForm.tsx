/*
 * Collects one person's limits and wishes for an agreement and passes them on as a single answer.
 * The draft starts from the saved answer or from defaults and lives in local state; on submit it
 * goes to `onAnswer`, and sending is left to the parent. The conversion that fills the form also
 * serves to compare a draft with the saved answer, so times are compared as clock text. A new
 * `item` does not overwrite the draft while the form stays mounted.
 */
import { hashKey } from '@tanstack/react-query';
import { type FormEvent, useState } from 'react';
import type { AgreementAnswer, TogetherItem } from '@/contract/together';
import { translate } from '@/i18n/translate';
import { toggled } from '@/lib/toggled';
import { describeOption } from '@/tools/together/itemWording';
import { PrivacyNote } from '@/tools/together/PrivacyNote';
import { Button } from '@/ui/controls/Button';
import { Checkbox } from '@/ui/forms/Checkbox';
import { enterGoesOn } from '@/ui/forms/enterGoesOn';
import { FormField } from '@/ui/forms/FormField';
import { NumberInput } from '@/ui/forms/NumberInput';
import { TextInput } from '@/ui/forms/TextInput';
import { FARTHEST, HIGHEST_COST } from './limits';

/**
 * A time field needs two digits on each side: 545 minutes are 9 and 5, and must read 09:05.
 */
const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Minutes after midnight as a time field takes them. */
const minutesToClock = (minutes: number): string =>
  `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;

/**
 * The offset is left out of the draft because it is taken from the device, not filled in.
 */
type Answer = Omit<AgreementAnswer, 'offset'>;

function startingAnswer({ myAnswer, options = [] }: TogetherItem): Answer {
  // Goes by the options of today: one that came after the saved answer starts at 0 km, and one
  // that is gone drops out of the distances.
  const distances = Object.fromEntries(
    options.map(({ id }) => [id, myAnswer?.distances[id] ?? 0] as const),
  );
  if (myAnswer === undefined) {
    // The default hours span the whole day, up to 23:59 because a time field has no 24:00.
    const limits = { budget: 0, maxDistance: 50, from: '00:00', to: '23:59' };
    return { ...limits, preferred: [], excluded: [], distances };
  }
  const { budget, maxDistance, from, to, preferred, excluded } = myAnswer;
  // The saved hours are minutes after midnight: 570 fills the field with 09:30.
  const hours = { from: minutesToClock(from), to: minutesToClock(to) };
  return { budget, maxDistance, ...hours, preferred, excluded, distances };
}

/** Whether this is what the server has from this account. */
export const hasAnswer = (item: TogetherItem, { offset: _, ...answer }: AgreementAnswer): boolean =>
  item.myAnswer !== undefined && hashKey([startingAnswer(item)]) === hashKey([answer]);

interface AgreementAnswerFormProps {
  item: TogetherItem;
  /**
   * Shows on the submit button alone; the fields stay editable meanwhile.
   */
  isBusy: boolean;
  onAnswer: (answer: AgreementAnswer) => void;
}

/** What nobody but the one who fills it in gets to see. */
export function AgreementAnswerForm({ item, isBusy, onAnswer }: AgreementAnswerFormProps) {
  const [answer, setAnswer] = useState(() => startingAnswer(item));
  const { options = [], currency = '', myAnswer } = item;
  // Merges into the latest draft, so two changes before the next render do not undo each other's
  // fields.
  const fill = (fields: Partial<Answer>) => setAnswer((before) => ({ ...before, ...fields }));

  // JavaScript counts the offset from local time to UTC, so the sign is turned: at UTC+3:30 it
  // gives -210, and 210 is sent.
  const sent = { ...answer, offset: -new Date().getTimezoneOffset() };

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    onAnswer(sent);
  }

  // The name of the list is also the name of the field, so one helper serves both boxes. A click
  // puts the id into that list or takes it out.
  const choice = (list: 'preferred' | 'excluded', id: string, label: string) => (
    <Checkbox
      checked={answer[list].includes(id)}
      onChange={() => fill({ [list]: toggled(answer[list], id) })}
    >
      {label}
    </Checkbox>
  );

  // The form carries `data-saved` while the draft equals the saved answer. Turning false into
  // undefined removes the attribute, where React would otherwise write the text "false" and a
  // selector for its presence would still match.
  return (
    <form
      className="together-form"
      data-saved={hasAnswer(item, sent) || undefined}
      onKeyDown={enterGoesOn}
      onSubmit={submit}
    >
      <PrivacyNote title={translate('Your answers stay private')}>
        {translate(
          'Only you can see or edit these answers. The group gets matching options, not your limits.',
        )}
      </PrivacyNote>
      <div className="together-columns">
        <FormField label={`${translate('My maximum budget')} · ${currency}`} required>
          <NumberInput
            value={answer.budget}
            min={0}
            max={HIGHEST_COST}
            onChange={(budget) => fill({ budget })}
          />
        </FormField>
        <FormField label={translate('My maximum travel distance (km)')} required>
          <NumberInput
            value={answer.maxDistance}
            min={0}
            max={FARTHEST}
            onChange={(maxDistance) => fill({ maxDistance })}
          />
        </FormField>
        <FormField label={translate('I am free from')} required>
          <TextInput
            type="time"
            value={answer.from}
            onChange={({ target }) => fill({ from: target.value })}
          />
        </FormField>
        <FormField label={translate('Until')} required>
          <TextInput
            type="time"
            value={answer.to}
            onChange={({ target }) => fill({ to: target.value })}
          />
        </FormField>
      </div>
      <ul className="together-options">
        {options.map((option) => (
          <li key={option.id} className="together-option">
            <p>
              <b dir="auto">{option.label}</b>
              <small>{describeOption(option, currency)}</small>
            </p>
            <div>
              {choice('preferred', option.id, translate('I prefer this'))}
              {choice('excluded', option.id, translate('I will not choose this'))}
            </div>
            <FormField label={translate('My distance to this option (km)')} required>
              <NumberInput
                value={answer.distances[option.id] ?? 0}
                min={0}
                max={FARTHEST}
                onChange={(distance) =>
                  fill({ distances: { ...answer.distances, [option.id]: distance } })
                }
              />
            </FormField>
          </li>
        ))}
      </ul>
      <Button type="submit" size="lg" loading={isBusy}>
        {myAnswer ? translate('Update my private answer') : translate('Submit my private answer')}
      </Button>
    </form>
  );
}
