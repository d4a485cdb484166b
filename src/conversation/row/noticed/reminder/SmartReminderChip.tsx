/*
 * Decides whether a message gets a reminder line, and which one: a saved reminder wins over a
 * suggestion, and without either nothing is drawn. The suggestion comes from parsing on the
 * device, or from AI when that finds nothing. Saving runs from the suggestion through the review
 * form to the service, and the answer is held locally until the list of reminders knows about it.
 * Later status changes go through one function that lets only one run at a time and shows its
 * failures below the line.
 */
import { type ReactNode, type RefObject, useCallback, useMemo, useState } from 'react';
import { isApiError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import type { ReminderRecord, ReminderStatus } from '@/contract/reminders';
import { translate } from '@/i18n/translate';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { parseReminderIntent } from '@/tools/reminders/parser/parseReminderIntent';
import { futureTimeOf } from '@/tools/reminders/reminderDates';
import { isOpen } from '@/tools/reminders/reminderList';
import {
  createReminder,
  updateReminderStatus,
  useReminderSources,
} from '@/tools/reminders/reminderService';
import { lazyPart } from '@/ui/overlays/lazyPart';
import type { ReviewedReminder } from './ReminderReview';
import { operationKey, ReminderOperation } from './reminderOperation';
import { SavedReminderLine } from './SavedReminderLine';
import { SuggestedReminderLine } from './SuggestedReminderLine';
import { type NoticedMessage, useAskedAction } from './useAskedAction';

/**
 * Loaded only when a review is first rendered. The module exports the form by name, so it is
 * handed on here as `default`.
 */
const ReminderReview = lazyPart(async () => ({
  default: (await import('./ReminderReview')).ReminderReview,
}));

/**
 * The comparison is strict: an intent of exactly 0.7 is not offered, one of 0.71 is.
 */
const LEAST_CONFIDENCE = 0.7;

interface SmartReminderChipProps extends NoticedMessage {
  /** Where the message stands: AI is only asked about what rests on the screen. */
  place: RefObject<HTMLElement | null>;
  /**
   * Passed only to the suggested line; a saved reminder does not show it.
   */
  more: ReactNode;
}

/** Without consent for its conversation, a message is not even read. */
export function SmartReminderChipSlot(props: SmartReminderChipProps) {
  const { dialogId, messageId } = props;
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  // Three things must hold: AI is on, detection is on, and either all conversations are allowed or
  // this one has its own consent. A conversation without an entry counts as refused.
  const isAllowed = useAiSettingsStore(
    ({ enabled, smartActionDetection, allowAllDialogs, e2eeConsent }) =>
      enabled && smartActionDetection && (allowAllDialogs || e2eeConsent[dialogId] === true),
  );
  // Leaving here keeps the hooks of the inner chip from running at all. Its key holds user,
  // conversation and message, so that a change of any of them starts with fresh state instead of
  // another message's review or operation.
  if (!isAllowed) return null;
  return <SmartReminderChip key={`${userId} ${dialogId} ${messageId}`} {...props} />;
}

/** The server's own words are for programs; those of the app are for people. */
const failureOf = (error: unknown, ofServer: string, otherwise: string) =>
  translate(
    isApiError(error)
      ? ofServer
      : error instanceof Error && error.message
        ? error.message
        : otherwise,
  );

/** What has been saved for a message: what is open first. */
function useSavedReminder({ dialogId, messageId }: NoticedMessage) {
  // Keeps its identity until the message changes, so the reading below is not given a new selector
  // on each render.
  const ofMessage = useCallback(
    (reminders: ReminderRecord[]) => reminders.filter((each) => each.message_id === messageId),
    [messageId],
  );
  const reading = useReminderSources(dialogId, true, ofMessage);
  const { data, refetch } = reading;
  // Matters only while there is no data: a failed refetch over data that is already there still
  // counts as ready.
  const hasFailed = readFailure(reading) !== null;
  const [created, setCreated] = useState<ReminderRecord | null>(null);
  const reminders = data ?? [];
  // A completed reminder is taken only when no open one exists. A cancelled one is not looked for,
  // so the message can be suggested again.
  const known = reminders.find(isOpen) ?? reminders.find(({ status }) => status === 'completed');
  // The local answer counts only while the list has nothing for this message. With a single
  // cancelled record in the list, `known` is undefined and `saved` is null, even if `created` is
  // still set.
  return {
    reminders,
    saved: known ?? (reminders.length === 0 ? created : null),
    state: data ? ('ready' as const) : hasFailed ? ('failed' as const) : ('loading' as const),
    setCreated,
    refetch,
  };
}

function SmartReminderChip({ place, more, ...message }: SmartReminderChipProps) {
  const { dialogId, messageId, text, words, createdAt } = message;
  // Read against the time the message was sent: "tomorrow" in a message from Monday means Tuesday,
  // even when it is first seen on Thursday.
  const local = useMemo(
    () => parseReminderIntent(words, { now: new Date(createdAt) }),
    [words, createdAt],
  );
  // The last argument keeps AI out of it whenever the device has found an intent itself.
  const asked = useAskedAction(message, place, local === null);
  const intent = local ?? asked;
  const { reminders, saved, state, setCreated, refetch } = useSavedReminder(message);
  // The initializer runs once per mount. The operation remembers the last form and its id, and a
  // new instance on each render would lose that memory.
  const [operation] = useState(
    () =>
      new ReminderOperation(
        operationKey(useAuthStore.getState().user?.id ?? 0, dialogId, messageId),
      ),
  );
  // `count` becomes the key of the form, so each opening starts from a fresh one. Closing leaves
  // the count alone: the form stays mounted with `open` false.
  const [review, setReview] = useState({ isOpen: false, count: 0 });
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const isSent = messageId > 0;

  async function change(reminder: ReminderRecord, status: ReminderStatus, dueAt?: Date) {
    // A second change is dropped, not queued.
    if (isBusy) return;
    setBusy(true);
    setError('');
    try {
      setCreated(await updateReminderStatus(reminder, status, dueAt?.toISOString()));
    } catch (failure) {
      const texts = [
        'Could not update reminder. Try again.',
        'Could not update reminder.',
      ] as const;
      setError(failureOf(failure, ...texts));
      // After a failure it is unclear what the server holds, so the list is read again.
      void refetch();
    } finally {
      setBusy(false);
    }
  }

  // Answers with null once saved, or with the text to show in the form. Failures of the request
  // are caught here and do not reach the form as exceptions.
  async function saveSuggestedReminder(form: ReviewedReminder): Promise<string | null> {
    // Checked when saving, because a time that was still ahead when the form opened may have
    // passed since.
    const due = futureTimeOf(form.time);
    if (due === null) return translate('Choose a future date and time.');
    // Trimmed before the operation id is chosen: added spaces around a title do not make it
    // another form, and a repeated attempt keeps its id.
    const title = form.title.trim();
    const dueAt = due.toISOString();
    try {
      const reminder = await createReminder({
        dialogId,
        messageId,
        title,
        dueAt,
        priority: form.priority,
        operationId: operation.idFor([title, dueAt, form.priority], reminders),
        reuseSource: true,
      });
      setCreated(reminder);
      // It was there before, from another device or a lost answer: the time that was chosen now counts.
      if (isOpen(reminder) && Date.parse(reminder.due_at) !== due.getTime()) {
        // Not awaited: the reminder exists by now, so the form gets its success, and a failure to
        // move the time appears in the chip.
        void change(reminder, reminder.status, due);
      }
      return null;
    } catch (failure) {
      return failureOf(failure, 'Could not save reminder. Try again.', 'Could not save reminder.');
    }
  }

  const isOffered = intent !== null && intent.confidence > LEAST_CONFIDENCE;
  // The confidence limit applies to suggestions alone. A saved reminder is shown even where no
  // intent is found any more.
  if (!saved && !isOffered) return null;
  return (
    <div className="notice" data-suggested={!saved || undefined}>
      {saved ? (
        <SavedReminderLine
          reminder={saved}
          isBusy={isBusy}
          onChange={(status, dueAt) => void change(saved, status, dueAt)}
        />
      ) : (
        intent && (
          <SuggestedReminderLine
            intent={intent}
            reminders={state}
            isSent={isSent}
            onReview={() => setReview({ isOpen: true, count: review.count + 1 })}
            onRetry={() => void refetch()}
            more={more}
          />
        )
      )}
      {error && (
        <p role="alert" className="notice-error">
          {error}
        </p>
      )}
      {review.count > 0 && intent && (
        <ReminderReview
          key={review.count}
          open={review.isOpen}
          onClose={() => setReview({ ...review, isOpen: false })}
          intent={intent}
          text={text}
          isReady={state === 'ready' && !saved}
          save={saveSuggestedReminder}
        />
      )}
    </div>
  );
}
