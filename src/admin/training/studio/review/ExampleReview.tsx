/*
 * Opens one example for review beside the scrubbed messages it came from. Edits live in local
 * state until they are saved as a new revision, and approval stays blocked while they differ from
 * the record. Rating, saving and judging send the revision number they were based on; when the
 * server reports a conflict, the list is reloaded and the error passed on. After a success the
 * parent hears of it first, and the list is reloaded next.
 */
import { useEffect, useRef, useState } from 'react';
import type { Actions } from '@/admin/training/studio/useActions';
import {
  changeTrainingRecord,
  getTrainingRevisions,
  judgeTrainingRecord,
} from '@/admin/training/trainingApi';
import { isApiError } from '@/api/errors';
import { OwnSaves } from '@/api/ownSaves';
import { isMotionOff } from '@/appearance/perfStore';
import type {
  JudgeRecordRequest,
  ReviewStatus,
  RewordRecordRequest,
  TrainingMessage,
  TrainingRecord,
  TrainingRevision,
} from '@/contract/training';
import { translate } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { FormField } from '@/ui/forms/FormField';
import { TextArea } from '@/ui/forms/TextArea';
import { TextInput } from '@/ui/forms/TextInput';
import { writingDirection } from '@/ui/forms/writingDirection';
import { CheckIcon, HistoryIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Revisions } from './Revisions';
import { qualityLabels, roleLabels } from './recordTexts';

/**
 * Limits the text fields through maxLength, which counts UTF-16 units, so most emoji take two or
 * more.
 */
const LONGEST_MESSAGE = 12_000;
const LONGEST_NOTE = 500;

/**
 * The lengths are compared first, since every() alone would accept a longer second list that
 * merely starts with the same messages. An edit that is typed and then undone counts as the same
 * again.
 */
const areSame = (one: readonly TrainingMessage[], other: readonly TrainingMessage[]) =>
  one.length === other.length &&
  one.every(({ role, content }, place) => {
    const match = other[place];
    return role === match?.role && content === match.content;
  });

/**
 * Shared by the save helper and orReload, so both agree on which failures mean that somebody else
 * wrote first.
 */
const isOutdated = (error: unknown) =>
  isApiError(error) && error.serverCode === 'REVISION_CONFLICT';

/**
 * The revision is left out because it is filled in for each attempt to save, and may differ
 * between attempts.
 */
type Rewording = Omit<RewordRecordRequest, 'revision'>;

/** The record with its newest words, which need another approval. */
async function newestOf(record: TrainingRecord): Promise<TrainingRecord> {
  const revisions = await getTrainingRevisions(record.id);
  // Sorts a copy by falling number instead of relying on the order of the answer: revisions 2, 5
  // and 3 give 5. With no revisions at all, the record is returned as it was.
  const newest = revisions.toSorted((a, b) => b.revision_number - a.revision_number)[0];
  if (newest === undefined) return record;
  const { revision_number, messages_json } = newest;
  // Only the number, the words and the status are renewed; other fields, such as the quality
  // score, still come from the record passed in.
  return { ...record, revision_number, messages_json, review_status: 'pending' };
}

/** What stands for something private is marked: whoever reads sees at once what is left. */
function SourceText({ children }: { children: string }) {
  // The capturing group makes split keep the tags at odd places: "Call [PHONE] now" becomes "Call
  // ", "[PHONE]" and " now", and the middle part is marked. The pattern takes any bracketed run of
  // capitals, digits and underscores, so it needs no list of tags.
  return (
    <li dir={writingDirection(children)}>
      {children.split(/(\[[A-Z0-9_]+\])/).map((part, place) =>
        place % 2 === 0 ? (
          part
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: the text never changes
          <mark key={place}>{part}</mark>
        ),
      )}
    </li>
  );
}

interface ExampleReviewProps {
  record: TrainingRecord;
  /** Each request to see it brings it into view again. */
  request: number;
  actions: Actions;
  isBusy: boolean;
  /** The server has a newer state of it. */
  onChanged: (record: TrainingRecord) => void;
  /** It was judged, and is done with. */
  onJudged: () => void;
  onReworded: () => void;
  reload: () => Promise<void>;
}

export function ExampleReview(props: ExampleReviewProps) {
  const { record, request, actions, isBusy, onChanged, onJudged, onReworded, reload } = props;
  const { id, revision_number: revision, review_status: status, quality_score: score } = record;
  // The record only gives the starting value. A later record prop does not overwrite what is being
  // typed; save() takes over the stored words itself.
  const [messages, setMessages] = useState<readonly TrainingMessage[]>(record.messages_json);
  const [note, setNote] = useState('');
  const [revisions, setRevisions] = useState<readonly TrainingRevision[]>([]);
  // The initializer runs once, so the same helper serves every save while this review stays
  // mounted.
  const [saves] = useState(
    () =>
      new OwnSaves<Rewording, TrainingRecord>({
        isOutdated,
        // Compares only the messages; the note plays no part in telling whether two versions are
        // the same.
        isSame: (saved, reworded) => areSame(saved.messages_json, reworded.messages),
      }),
  );
  const pane = useRef<HTMLElement>(null);
  // Measured against the record prop, so it clears once the parent passes back the saved record.
  // While true it disables approval and makes LeaveQuestion ask. A note without an edit does not
  // count.
  const isReworded = !areSame(messages, record.messages_json);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each request
  useEffect(() => {
    // Depends on request alone: a changed record, as after a rating, must not pull the view and
    // the focus away from the field in use.
    pane.current?.scrollIntoView({ block: 'start', behavior: isMotionOff() ? 'auto' : 'smooth' });
    pane.current?.focus({ preventScroll: true });
  }, [request]);

  // Takes a request already under way. Only a conflict triggers the reload, and a failure of that
  // reload is swallowed so that the first error is the one reported.
  async function orReload(changed: Promise<TrainingRecord>): Promise<TrainingRecord> {
    try {
      return await changed;
    } catch (error) {
      // The card has to open what was written elsewhere. What stands here stays until then.
      if (isOutdated(error)) await reload().catch(() => undefined);
      // Thrown again so that the calling action stops here and does not go on to report a success.
      throw error;
    }
  }
  const change = (verdict: JudgeRecordRequest) => orReload(judgeTrainingRecord(id, verdict));

  // Sends the edit through the save helper, with orReload around the whole of it: the list is
  // reloaded only if a conflict is what the helper finally ends with.
  function reword(reworded: Rewording): Promise<TrainingRecord> {
    const sent = saves.send(reworded, {
      // Without a state from the helper, the revision is the one on this record; with one, it is
      // that state's. If the record is at 3 and the helper passes a state at 4, the request names
      // 4.
      save: ({ revision_number } = record) =>
        changeTrainingRecord(id, { revision: revision_number, ...reworded }),
      // Gives the helper the server's present words to compare with those that were sent.
      read: () => newestOf(record),
    });
    return orReload(sent);
  }

  // Sends the present status along with the new score, so rating does not change the verdict.
  // Unsaved edits stay, as they are held apart from the record.
  const rate = (quality: number) =>
    actions.run(async () => {
      onChanged(await change({ revision, status, score: quality }));
      await reload();
    });

  const save = () =>
    actions.run(async () => {
      const saved = await reword({ messages: [...messages], note });
      // Hands over the new revision number before the reload, so that later requests build on the
      // saved version even if the reload fails.
      onChanged(saved);
      // Somebody may have gone on writing.
      setMessages((now) => (now === messages ? saved.messages_json : now));
      // Works like the line above: the note is cleared only if it is still the one that was sent.
      // For the messages the test is by identity, as typing puts a new array in place of the old
      // one.
      setNote((now) => (now === note ? '' : now));
      onReworded();
      await reload();
      actions.say(translate('Revision saved. Content edits require fresh approval.'));
    });

  // Sends the score unchanged with the verdict. Rejecting stays possible with unsaved edits, which
  // are not sent; approving does not, because the approval would cover the stored words and not
  // those on screen.
  const judge = (verdict: ReviewStatus) =>
    actions.run(async () => {
      await change({ revision, status: verdict, score });
      // Comes before the reload, so the review counts as done even when refreshing the list fails.
      onJudged();
      await reload();
    });

  // Loads the history only on request, and does not refresh it after a save. This is a pure read,
  // so unlike the writes above it takes the action's signal.
  const showRevisions = () =>
    actions.run(async (signal) => setRevisions(await getTrainingRevisions(id, signal)));

  return (
    <section
      ref={pane}
      tabIndex={-1}
      className="train-box"
      aria-label={translate('Review example {0}', [id])}
    >
      <h3>
        {translate('Review example {0}', [id])}
        <small>{translate('Version {0}', [revision])}</small>
      </h3>
      <div className="train-pair">
        <div>
          <p className="form-label">
            {translate('Original messages, with private details removed')}
          </p>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: keys scroll what has the focus */}
          <ul className="train-originals" tabIndex={0}>
            {record.sanitized_source.map(({ messageId, text }, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a long message may have several parts
              <SourceText key={`${messageId}-${place}`}>{text}</SourceText>
            ))}
          </ul>
        </div>
        <fieldset className="train-form">
          <legend className="form-label mb-2.5">{translate('What the AI will learn')}</legend>
          {messages.map((message, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: their number and order stay
            <FormField key={place} label={translate(roleLabels[message.role] ?? message.role)}>
              <TextArea
                className="train-message"
                dir={writingDirection(message.content)}
                rows={1}
                maxLength={LONGEST_MESSAGE}
                value={message.content}
                onChange={({ target }) =>
                  setMessages(messages.with(place, { ...message, content: target.value }))
                }
              />
            </FormField>
          ))}
        </fieldset>
        <FormField
          label={translate('What did you change?')}
          hint={translate(
            'If you edit the question or answer, save your changes first. You can approve the saved version afterward.',
          )}
        >
          <TextInput
            dir={writingDirection(note)}
            maxLength={LONGEST_NOTE}
            placeholder={translate('For example: corrected the delivery date')}
            value={note}
            onChange={({ target }) => setNote(target.value)}
          />
        </FormField>
        <FormField label={translate('How useful is this example?')}>
          <select
            className="field"
            value={score}
            disabled={isBusy}
            onChange={({ target }) => rate(Number(target.value))}
          >
            {qualityLabels.map((label, place) => (
              <option key={label} value={place + 1}>
                {translate(label)}
              </option>
            ))}
          </select>
        </FormField>
      </div>
      <div className="train-acts">
        <Button
          variant="ghost"
          leftIcon={<HistoryIcon />}
          disabled={isBusy}
          onClick={showRevisions}
        >
          {translate('Previous versions')}
        </Button>
        <Button variant="ghost" disabled={isBusy} onClick={() => judge('rejected')}>
          {translate('Do not use')}
        </Button>
        <Button variant="secondary" disabled={isBusy || note.trim() === ''} onClick={save}>
          {translate('Save changes')}
        </Button>
        <Button
          leftIcon={<CheckIcon />}
          disabled={isBusy || isReworded}
          onClick={() => judge('approved')}
        >
          {translate('Approve this example')}
        </Button>
      </div>
      <Revisions revisions={revisions} />
      <LeaveQuestion
        hasUnsaved={() => isReworded}
        description={translate('Your changes to this example are not saved yet.')}
      />
    </section>
  );
}
