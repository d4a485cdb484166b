/*
 * Collects what a new agreement needs: a question, a budget unit, two to twelve options and the
 * members who should agree. The options live in one list in BlindAgreementForm; OptionFields keeps
 * no state and reports changed fields upwards, where they are merged by option id. The members
 * come from the roster query, and the form remembers just the ones left out. On submit everything
 * goes to onCreate in one object, together with a deadline reckoned at that moment.
 */
import { useQuery } from '@tanstack/react-query';
import { type FormEvent, useState } from 'react';
import { clockAhead } from '@/api/serverTime';
import type { AgreementOption } from '@/contract/together';
import { formatNumber, getLanguage, translate, useLanguage } from '@/i18n/translate';
import { toggled } from '@/lib/toggled';
import { toLocalDateTimeInput } from '@/tools/reminders/reminderDates';
import type { CreationProps } from '@/tools/together/hub/creation';
import { PrivacyNote } from '@/tools/together/PrivacyNote';
import { togetherRosterQuery } from '@/tools/together/togetherApi';
import { Awaited } from '@/ui/controls/Awaited';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { Checkbox } from '@/ui/forms/Checkbox';
import { DateInput } from '@/ui/forms/DateInput';
import { enterGoesOn } from '@/ui/forms/enterGoesOn';
import { FormField } from '@/ui/forms/FormField';
import { NumberInput } from '@/ui/forms/NumberInput';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlusIcon, XIcon } from '@/ui/icons';
import { HIGHEST_COST } from './limits';

/**
 * At this length the remove buttons disappear, so the list cannot get shorter.
 */
const FEWEST_OPTIONS = 2;
const MOST_OPTIONS = 12;
/**
 * In milliseconds: 48 × 60 × 60 × 1000. The text above the submit button promises 48 hours in
 * words, so the two must change together.
 */
const ANSWERING_TIME = 172_800_000;

/**
 * The id is made here, before the server knows the option. It serves as the React key and as the
 * handle for changes and removal, so removing one option does not mix up the fields of those after
 * it. A null time means that none was set.
 */
const newAgreementOption = (): AgreementOption => ({
  id: crypto.randomUUID(),
  label: '',
  cost: 0,
  at: null,
});

interface OptionFieldsProps {
  option: AgreementOption;
  /**
   * Counts from 1, unlike the place in the list.
   */
  number: number;
  onChange: (fields: Partial<AgreementOption>) => void;
  /**
   * Undefined hides the button.
   */
  onRemove: (() => void) | undefined;
}

/**
 * The time is stored as a UTC ISO string but edited as local time, so it is converted both ways.
 * In a zone two hours ahead of UTC, an entry of 20:00 is stored as 18:00Z and shown as 20:00
 * again. Emptying the field stores null, not an empty string.
 */
function OptionFields({ option, number, onChange, onRemove }: OptionFieldsProps) {
  const { label, cost, at } = option;
  return (
    <li className="together-option">
      <div className="together-option-top">
        <b>{formatNumber(number, { minimumIntegerDigits: 2 })}</b>
        {onRemove && (
          <IconButton size="sm" label={translate('Remove option')} onClick={onRemove}>
            <XIcon />
          </IconButton>
        )}
      </div>
      <FormField label={translate('Option {0}', [number])} required>
        <TextInput
          dir={writingDirection(label)}
          maxLength={160}
          placeholder={translate('A place, film, plan or task')}
          value={label}
          onChange={({ target }) => onChange({ label: target.value })}
        />
      </FormField>
      <div className="together-columns">
        <FormField label={translate('Cost per person')} required>
          <NumberInput
            value={cost}
            min={0}
            max={HIGHEST_COST}
            onChange={(value) => onChange({ cost: value })}
          />
        </FormField>
        <FormField label={translate('Time (optional)')}>
          <DateInput
            type="datetime-local"
            value={at === null ? '' : toLocalDateTimeInput(new Date(at))}
            onChange={({ target }) =>
              onChange({ at: target.value ? new Date(target.value).toISOString() : null })
            }
          />
        </FormField>
      </div>
    </li>
  );
}

/** Members answer in private; the server tells them only what works for everyone. */
export function BlindAgreementForm({ userId, conversation, isBusy, onCreate }: CreationProps) {
  useLanguage();
  const roster = useQuery(togetherRosterQuery(userId, conversation.dialogId));
  const [title, setTitle] = useState('');
  // Read once, when the form opens. A later change of language leaves the unit alone, as the
  // member may have typed another.
  const [currency, setCurrency] = useState(() => (getLanguage() === 'fa' ? 'تومان' : 'USD'));
  // The initializer is a function so that ids are not made anew at every render. It starts with as
  // many options as FEWEST_OPTIONS asks for.
  const [options, setOptions] = useState(() => [newAgreementOption(), newAgreementOption()]);
  // Holds the ids that were unticked, not those ticked. Everyone in the roster is thus included
  // from the moment it arrives, with no step to copy it into state.
  const [excluded, setExcluded] = useState<readonly number[]>([]);
  const members = roster.data?.members ?? [];
  // Members 1, 2 and 3 with 3 excluded give [1, 2]. Until the roster is there this is empty, and
  // the submit button stays disabled because it wants at least two. The user’s own checkbox is
  // locked, so the own id does not get excluded.
  const memberIds = members.map(({ id }) => id).filter((id) => !excluded.includes(id));
  // Spaces alone do not count as an entry, and one blank option is enough to block the form.
  const isFilled = title.trim() !== '' && options.every(({ label }) => label.trim() !== '');

  // Merges the given fields into the option with this id; the others keep their objects and their
  // order.
  const change = (id: string, fields: Partial<AgreementOption>) =>
    setOptions(options.map((option) => (option.id === id ? { ...option, ...fields } : option)));

  function submit(event: FormEvent) {
    event.preventDefault();
    // The deadline has to suit the server’s clock, not the device’s. If the device runs five
    // minutes ahead, those five minutes are taken off before the 48 hours are added. It is
    // reckoned on submit, so time spent filling in the form does not shorten it.
    const expiresAt = new Date(Date.now() - clockAhead() + ANSWERING_TIME).toISOString();
    onCreate({ kind: 'agreement', title, currency, options, memberIds, expiresAt });
  }

  return (
    <form className="together-form" onKeyDown={enterGoesOn} onSubmit={submit}>
      <PrivacyNote title={translate('Private matching on Osmire')}>
        {translate(
          'Answers go privately to Osmire for matching, encrypted at rest. The chat sees only options that work for everyone. No AI provider receives your answers.',
        )}
      </PrivacyNote>
      <FormField label={translate('What are we deciding?')} required>
        <TextInput
          autoFocus
          dir={writingDirection(title)}
          maxLength={160}
          placeholder={translate('Where should we go on Friday?')}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
      </FormField>
      <FormField label={translate('Budget unit')} required>
        <TextInput
          dir={writingDirection(currency)}
          maxLength={20}
          value={currency}
          onChange={({ target }) => setCurrency(target.value)}
        />
      </FormField>
      <ol className="together-options">
        {options.map((option, place) => (
          <OptionFields
            key={option.id}
            option={option}
            number={place + 1}
            onChange={(fields) => change(option.id, fields)}
            onRemove={
              options.length > FEWEST_OPTIONS
                ? () => setOptions(options.filter(({ id }) => id !== option.id))
                : undefined
            }
          />
        ))}
      </ol>
      {options.length < MOST_OPTIONS && (
        <Button
          variant="subtle"
          leftIcon={<PlusIcon />}
          onClick={() => setOptions([...options, newAgreementOption()])}
        >
          {translate('Add option')}
        </Button>
      )}
      <fieldset className="together-people">
        <legend className="form-label">{translate('Who should agree?')}</legend>
        {roster.data === undefined && <Awaited {...roster} />}
        {members.map(({ id, name, username }) => (
          <Checkbox
            key={id}
            checked={id === userId || !excluded.includes(id)}
            disabled={id === userId}
            onChange={() => setExcluded(toggled(excluded, id))}
          >
            <bdi>{name || username}</bdi>
          </Checkbox>
        ))}
      </fieldset>
      <p className="form-detail">
        {translate(
          'Everyone has 48 hours to answer or adjust their private limits. A matching result is then locked.',
        )}
      </p>
      <Button type="submit" size="lg" loading={isBusy} disabled={!isFilled || memberIds.length < 2}>
        {translate('Invite private answers')}
      </Button>
    </form>
  );
}
