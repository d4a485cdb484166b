/*
 * Lets an editor choose which other cards of the board a card waits for, and shows how many of
 * them still block it. `CardDependencies` works out the summary, the rows and the cards on offer
 * from the board and the card's fields. It passes the cards on offer to `Candidates`, whose only
 * state is its search text. Both hand `change` a new list of ids, so the rows and the checkboxes
 * follow the same `fields`.
 */
import { useState } from 'react';
import type { Board, BoardCard } from '@/contract/boards';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { searchFor } from '@/lib/searchText';
import { toggled } from '@/lib/toggled';
import { Badge } from '@/ui/controls/Badge';
import { IconButton } from '@/ui/controls/IconButton';
import { Checkbox } from '@/ui/forms/Checkbox';
import { ClockIcon, SuccessIcon, XIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { CardFold } from './CardFold';
import { CardPart } from './CardPart';
import { type CardPartProps, focusNextRow } from './cardFields';

/**
 * With up to 3 candidates there is no search field; a 4th brings it in.
 */
const MOST_WITHOUT_FILTER = 3;

interface CardDependenciesProps extends CardPartProps {
  cardId: string;
  board: Board;
}

interface CandidatesProps extends CardDependenciesProps {
  candidates: readonly BoardCard[];
}

function Candidates({ candidates, board, fields, change, editable }: CandidatesProps) {
  const [filter, setFilter] = useState('');
  // Spaces around the words do not count, though the field keeps them as typed.
  const isWanted = searchFor(filter.trim());
  const found = candidates.filter(({ title }) => isWanted(title));
  // Having no cards to offer is told apart from a search without a match, which has its own
  // message below.
  if (candidates.length === 0) {
    return <p className="card-hint">{translate('No other active cards on this board.')}</p>;
  }
  return (
    <>
      {candidates.length > MOST_WITHOUT_FILTER && (
        <SearchInput
          aria-label={translate('Filter cards to link as dependency')}
          placeholder={translate('Filter cards to link as dependency…')}
          value={filter}
          onType={setFilter}
          rightSlot={
            filter && (
              <IconButton label={translate('Clear search')} size="sm" onClick={() => setFilter('')}>
                <XIcon />
              </IconButton>
            )
          }
        />
      )}
      {found.length === 0 && (
        <p className="card-hint" role="status">
          {translate('No matching cards. Try another search.')}
        </p>
      )}
      <ul className="card-candidates">
        {found.map(({ id, title, listId, completed }) => (
          <li key={id}>
            <Checkbox
              disabled={!editable}
              checked={fields.dependencies.includes(id)}
              onChange={() => change({ dependencies: toggled(fields.dependencies, id) })}
            >
              <span>
                <bdi>{title}</bdi>
                <small>
                  <bdi>{board.lists.find((list) => list.id === listId)?.title}</bdi>
                  {' · '}
                  {translate(completed ? 'complete' : 'in progress')}
                </small>
              </span>
            </Checkbox>
          </li>
        ))}
      </ul>
    </>
  );
}

export function CardDependencies(props: CardDependenciesProps) {
  const { cardId, board, fields, change, editable } = props;
  useLanguage();
  const { dependencies } = fields;
  const known = board.cards.filter(({ id }) => dependencies.includes(id));
  // An id with no card on this board cannot count as completed, so it stays a blocker. With 3
  // dependencies, of which 2 are found and 1 of those is completed, 3 - 1 leaves 2 blockers.
  const blockers = dependencies.length - known.filter(({ completed }) => completed).length;
  // A card cannot be chosen for itself, and archived cards are not offered. An archived card that
  // is already a dependency still has its row and can be removed there, because `known` does not
  // look at `archived`.
  const candidates = board.cards.filter(({ id, archived }) => id !== cardId && !archived);
  return (
    <CardPart
      title={translate('Depends on')}
      aside={
        <Badge tone={blockers > 0 ? 'warning' : 'neutral'}>
          {dependencies.length > 0
            ? translate(plural(blockers, '{0} blocker', '{0} blockers'), [formatNumber(blockers)])
            : translate('No blockers')}
        </Badge>
      }
    >
      <p className="card-hint">{translate('Tasks that must finish before this card can begin.')}</p>
      {known.length > 0 && (
        <ul className="card-needs">
          {dependencies.map((id) => {
            // Goes through the ids and not through `known`, so the rows keep the order of the
            // dependencies and not that of the board.
            const card = known.find((each) => each.id === id);
            // An id without a card has no title to show, so it gets no row, though it is in the
            // count of blockers.
            if (card === undefined) return null;
            return (
              <li key={id} className="card-need" data-done={card.completed || undefined}>
                {card.completed ? <SuccessIcon size={17} /> : <ClockIcon size={17} />}
                <b dir="auto" title={card.title}>
                  {card.title}
                </b>
                {translate(card.completed ? 'Done' : 'Pending')}
                {editable && (
                  <IconButton
                    label={translate('Remove dependency on {0}', [card.title])}
                    size="lg"
                    onClick={({ currentTarget }) => {
                      // Comes before the change, while the row of the pressed button is still
                      // there to start from.
                      focusNextRow(currentTarget);
                      change({ dependencies: toggled(dependencies, id) });
                    }}
                  >
                    <XIcon size={17} />
                  </IconButton>
                )}
              </li>
            );
          })}
        </ul>
      )}
      <CardFold title={translate('Manage dependencies')} count={formatNumber(candidates.length)}>
        <Candidates {...props} candidates={candidates} />
      </CardFold>
    </CardPart>
  );
}
