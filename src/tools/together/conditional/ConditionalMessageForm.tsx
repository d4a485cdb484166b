/*
 * Composes a message that stays locked until a chosen rule is met. One draft holds the fields of
 * all rules, and the type picks which of them are on screen; the field components change it
 * through fill. On submit, ruleOf turns the draft into a rule, and onCreate receives it with the
 * text. If no rule comes back, nothing is sent and the date field shows an error.
 */
import { skipToken, useQuery } from '@tanstack/react-query';
import { type FormEvent, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { boardQuery } from '@/tools/boards/boardQueries';
import type { CreationProps } from '@/tools/together/hub/creation';
import { PrivacyNote } from '@/tools/together/PrivacyNote';
import { Button } from '@/ui/controls/Button';
import { DateInput } from '@/ui/forms/DateInput';
import { FormField } from '@/ui/forms/FormField';
import { NumberInput } from '@/ui/forms/NumberInput';
import { TextArea } from '@/ui/forms/TextArea';
import { writingDirection } from '@/ui/forms/writingDirection';
import { PlaceFields } from './PlaceFields';
import { newRuleDraft, type RuleDraft, ruleOf } from './ruleDraft';
import { BoardFields, PollField } from './SharedThingFields';
import { unlockRuleTypes } from './unlockRules';

/**
 * In minutes, as the field counts: 365 days of 1,440 minutes. ruleOf multiplies by 60, so the
 * longest delay leaves as 31,536,000 seconds.
 */
const LONGEST_DELAY = 525_600;

export function ConditionalMessageForm(props: CreationProps) {
  const { userId, conversation, isBusy, onCreate } = props;
  const { dialogId } = conversation;
  useLanguage();
  const [text, setText] = useState('');
  // The function itself is passed, so the default time of 24 hours ahead is worked out once, when
  // the form opens.
  const [draft, setDraft] = useState(newRuleDraft);
  // Set on submit and cleared by the next change to the draft, so the error does not outlast the
  // entry it was about.
  const [isPast, setPast] = useState(false);
  const { type, boardId } = draft;
  const chosenBoard = boardQuery(userId, boardId);
  // Hooks must run at every render, so the query is always declared and skipToken keeps it from
  // fetching until a board rule has a board. The board supplies the tasks to choose from and, on
  // submit, the title of the chosen one.
  const { data: answer } = useQuery({
    ...chosenBoard,
    queryFn: type === 'board' && boardId ? chosenBoard.queryFn : skipToken,
  });

  // Merges into the latest draft, not the one of this render. PlaceFields calls this after waiting
  // for a position, and what was typed meanwhile must survive.
  function fill(fields: Partial<RuleDraft>) {
    setPast(false);
    setDraft((before) => ({ ...before, ...fields }));
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    // Null can come from the date rule alone. A time of 14:00 today, submitted at 15:00, gives
    // null: the error appears and the text stays in the form.
    const rule = ruleOf(draft, answer?.board);
    setPast(rule === null);
    if (rule !== null) onCreate({ kind: 'conditional', rule, textInput: text });
  }

  const shared = { userId, dialogId, draft, fill };
  return (
    <form className="together-form" onSubmit={submit}>
      <PrivacyNote title={translate('Encrypted until the condition is met')}>
        {translate(
          'The recipient receives encrypted content. Its encrypted decryption key stays with Osmire until the condition is met; it is not just a visual lock.',
        )}
      </PrivacyNote>
      <FormField label={translate('Words for the right moment')} required>
        <TextArea
          autoFocus
          dir={writingDirection(text)}
          rows={5}
          maxLength={8000}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </FormField>
      <FormField label={translate('Unlock when')}>
        <select
          className="field"
          value={type}
          onChange={({ target }) => fill({ type: target.value as RuleDraft['type'] })}
        >
          {unlockRuleTypes.map((rule) => (
            <option key={rule.type} value={rule.type}>
              {translate(rule.label)}
            </option>
          ))}
        </select>
      </FormField>
      {type === 'at' && (
        <FormField
          label={translate('Date and time')}
          error={isPast && translate('Choose a future date and time.')}
          required
        >
          <DateInput
            type="datetime-local"
            value={draft.at}
            onChange={({ target }) => fill({ at: target.value })}
          />
        </FormField>
      )}
      {type === 'delay' && (
        <FormField label={translate('Delay in minutes')} required>
          <NumberInput
            value={draft.minutes}
            min={1}
            max={LONGEST_DELAY}
            isWhole
            onChange={(minutes) => fill({ minutes })}
          />
        </FormField>
      )}
      {type === 'location' && <PlaceFields draft={draft} fill={fill} />}
      {type === 'board' && <BoardFields {...shared} board={answer?.board} />}
      {type === 'poll' && <PollField {...shared} />}
      <Button type="submit" size="lg" loading={isBusy} disabled={text.trim() === ''}>
        {translate('Send a truly locked message')}
      </Button>
    </form>
  );
}
