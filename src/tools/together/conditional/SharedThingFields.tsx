/*
 * Offers the fields for rules that hang on something shared in the conversation: a task on a
 * board, or a poll. Each component loads its own list, shows Awaited until there is data, and
 * writes the chosen id into the parent’s draft through fill. The cards come from the board that
 * the parent loads once its id is in the draft, so a board has to be chosen before a task.
 */
import { useQuery } from '@tanstack/react-query';
import type { Board } from '@/contract/boards';
import type { TogetherContext } from '@/contract/together';
import { formatDate } from '@/i18n/dates';
import { translate } from '@/i18n/translate';
import { readableText } from '@/messaging/decrypt/readableText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { boardsApi } from '@/tools/boards/boardsApi';
import { togetherRosterQuery } from '@/tools/together/togetherApi';
import { Awaited } from '@/ui/controls/Awaited';
import { FormField } from '@/ui/forms/FormField';
import type { RuleDraft } from './ruleDraft';

interface SharedThingFieldsProps {
  userId: number;
  dialogId: number;
  draft: RuleDraft;
  fill: (fields: Partial<RuleDraft>) => void;
}

interface BoardFieldsProps extends SharedThingFieldsProps {
  /**
   * Undefined until a board is chosen and loaded; the task list then holds just its prompt.
   */
  board: Board | undefined;
}

/** A task on a board of this conversation. */
export function BoardFields({ userId, dialogId, draft, fill, board }: BoardFieldsProps) {
  // With a staleTime of 0 a cached list is shown at once but fetched again when the fields mount,
  // so a board made a moment ago can turn up. The key names user and conversation to keep their
  // lists apart.
  const shared = useQuery({
    queryKey: ['together-boards', userId, dialogId],
    // The signal lets the query library cancel a request that is no longer needed.
    queryFn: ({ signal }) => boardsApi.inDialog(dialogId, signal),
    staleTime: 0,
  });
  // Archived tasks cannot be chosen: of an open card A and an archived card B, A alone is offered.
  const cards = board?.cards.filter(({ archived }) => !archived) ?? [];
  if (shared.data === undefined) return <Awaited {...shared} />;
  // Another board also clears the task. The old cardId belongs to the board before, and ruleOf
  // would find no title for it.
  return (
    <>
      <FormField label={translate('Shared board')} required>
        <select
          className="field"
          value={draft.boardId}
          onChange={({ target }) => fill({ boardId: target.value, cardId: '' })}
        >
          <option value="">{translate('Choose a board')}</option>
          {shared.data.boards.map(({ id, title }) => (
            <option key={id} value={id}>
              {title}
            </option>
          ))}
        </select>
      </FormField>
      <FormField label={translate('Board task')} required>
        <select
          className="field"
          value={draft.cardId}
          onChange={({ target }) => fill({ cardId: target.value })}
        >
          <option value="">{translate('Choose a task')}</option>
          {cards.map(({ id, title }) => (
            <option key={id} value={id}>
              {title}
            </option>
          ))}
        </select>
      </FormField>
    </>
  );
}

/** Only this device knows what a poll asks. */
function nameOfPoll(
  dialogId: number,
  { messageId, createdAt }: TogetherContext['polls'][number],
): string {
  // Reads the store once without subscribing, so a message that arrives later gives the poll its
  // name at the next render. The conversation may not be in the store at all, hence the optional
  // step.
  const message = useMessageStore
    .getState()
    .byDialog[dialogId]?.items.find(({ id }) => id === messageId);
  const question = message && readableText(message);
  // Covers a message that was not found as well as one without readable text. The date then tells
  // the polls apart.
  return question || translate('Poll from {0}', [formatDate(createdAt)]);
}

export function PollField({ userId, dialogId, draft, fill }: SharedThingFieldsProps) {
  // The roster query carries the polls of the conversation along with its members.
  const roster = useQuery(togetherRosterQuery(userId, dialogId));
  if (roster.data === undefined) return <Awaited {...roster} />;
  return (
    <FormField
      label={translate('Poll in this chat')}
      hint={translate('Its creator closes the poll to meet this condition.')}
      required
    >
      <select
        className="field"
        value={draft.pollId}
        onChange={({ target }) => fill({ pollId: target.value })}
      >
        <option value="">{translate('Choose a poll')}</option>
        {roster.data.polls.map((poll) => (
          <option key={poll.id} value={poll.id}>
            {nameOfPoll(dialogId, poll)}
          </option>
        ))}
      </select>
    </FormField>
  );
}
