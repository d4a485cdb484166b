/*
 * Lets the user pick a board and then one of its lists, and fill in the words of the card. Two
 * queries feed it: one for the boards of the user, one for the lists of the chosen board, and the
 * second waits for the choice.
 */
import { useQuery } from '@tanstack/react-query';
import { translate } from '@/i18n/translate';
import { useAuthStore } from '@/session/authStore';
import { boardQuery, boardsQuery } from '@/tools/boards/boardQueries';
import { canEdit } from '@/tools/boards/boardRecords';
import { Awaited } from '@/ui/controls/Awaited';
import { ChoiceField, type Option, TextField } from './fields';
import { useStepFields } from './stepFieldContext';

/** Where a bot puts its cards: the boards on which this person may write. */
export function BoardFields() {
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  const { textOf, change, readOnly } = useStepFields();
  const boardId = textOf('boardId');
  const all = useQuery(boardsQuery(userId));
  // Without a board there is no id to ask for, so the query stays off and its data undefined. The
  // list choice below therefore tests boardId first, or it would wait for an answer that never
  // comes.
  const chosen = useQuery({ ...boardQuery(userId, boardId), enabled: boardId !== '' });
  const boards = (all.data?.boards ?? []).filter(canEdit);
  const lists = (chosen.data?.board.lists ?? []).filter(({ archived }) => !archived);
  // Puts the empty choice first: one list with id 7 and title Ideas gives ['', first] and ['7',
  // 'Ideas'].
  const options = (first: string, entries: readonly { id: string; title: string }[]): Option[] => [
    ['', first],
    ...entries.map(({ id, title }): Option => [id, title]),
  ];
  // A new board also empties listId in the same change, since a list belongs to one board and the
  // old id would point into another.
  return (
    <>
      {all.data === undefined ? (
        <Awaited {...all} />
      ) : (
        <ChoiceField
          label={translate('Destination board')}
          value={boardId}
          options={options(translate('Choose a board'), boards)}
          disabled={readOnly}
          onChange={(next) => change({ boardId: next, listId: '' })}
        />
      )}
      {boardId !== '' && chosen.data === undefined ? (
        <Awaited {...chosen} />
      ) : (
        <ChoiceField
          label={translate('Board list')}
          value={textOf('listId')}
          options={options(translate('Choose a list'), boardId === '' ? [] : lists)}
          disabled={readOnly || boardId === ''}
          onChange={(listId) => change({ listId })}
        />
      )}
      <TextField label={translate('Card title')} name="title" maxLength={200} takesValues />
      <TextField label={translate('Card description')} name="description" lines={3} takesValues />
      <p className="step-hint">{translate('The owner must grant this board in Permissions.')}</p>
    </>
  );
}
