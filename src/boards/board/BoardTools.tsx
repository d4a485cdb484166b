/*
 * Draws the controls of a board, from the filters to the layout choice and the panels. It keeps no
 * state of its own: the filter and the layout come in as properties, and a change leaves through a
 * callback, so a control shows a new value only once the parent has passed it back. The filter
 * controls send a whole filter copied from the current one, which keeps the parts they do not
 * touch.
 */
import type { BoardPanel } from '@/boards/panel/BoardPanelDialog';
import { type BoardLabel, type BoardList, type BoardMember, labelColors } from '@/contract/boards';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { type CardFilter, labelNames } from '@/tools/boards/boardRecords';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import {
  ArchiveIcon,
  ColumnsIcon,
  GridIcon,
  HistoryIcon,
  ListIcon,
  PersonIcon,
  TagIcon,
  XIcon,
} from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';
import { BoardPeople } from './BoardPeople';
import type { BoardLayout } from './boardLayout';

/**
 * Built once when the module loads, so the texts are translated while drawing and not here. `name`
 * is the visible word, `label` what a screen reader says. `as const` keeps the ids literal, so
 * that `onLayout` accepts them.
 */
const layouts = [
  { id: 'board', Icon: ColumnsIcon, label: text('Board view'), name: text('Columns') },
  { id: 'stacked', Icon: GridIcon, label: text('Stacked view'), name: text('Lists') },
] as const;

/**
 * One shared object that goes out on every clearing, so whoever receives it must copy it and never
 * change it.
 */
export const noFilter: CardFilter = { search: '', label: null, ownOnly: false };

/**
 * Spaces count too: a search of ' ' is set, and the button for clearing appears. A new field of
 * the filter needs its test here, or that button stays away when only this field is set.
 */
export const isFilterSet = ({ search, label, ownOnly }: CardFilter) =>
  search !== '' || label !== null || ownOnly;

interface BoardToolsProps {
  filter: CardFilter;
  onFilter: (filter: CardFilter) => void;
  layout: BoardLayout;
  onLayout: (layout: BoardLayout) => void;
  members: readonly BoardMember[];
  lists: readonly BoardList[];
  onJump: (listId: string) => void;
  onPanel: (panel: BoardPanel) => void;
}

export function BoardTools(props: BoardToolsProps) {
  const { filter, onFilter, layout, onLayout, members, lists, onJump, onPanel } = props;
  useLanguage();
  // An option can't hold null, so '' stands for all labels: `?? ''` goes one way and `|| null` the
  // other. The select for jumping has a fixed value of '', so it falls back to its disabled first
  // option after each choice, and the same list can be picked twice in a row.
  return (
    <div className="board-tools">
      <SearchInput
        type="search"
        className="board-search"
        aria-label={translate('Search cards')}
        placeholder={translate('Search cards…')}
        value={filter.search}
        onType={(search) => onFilter({ ...filter, search })}
      />
      <BoardPeople members={members} className="sm:hidden" onOpen={() => onPanel('members')} />
      <span className="board-pill board-choice">
        <TagIcon size={16} />
        <select
          aria-label={translate('Filter by label')}
          value={filter.label ?? ''}
          onChange={({ target }) =>
            onFilter({ ...filter, label: (target.value || null) as BoardLabel | null })
          }
        >
          <option value="">{translate('All labels')}</option>
          {labelColors.map((label) => (
            <option key={label} value={label}>
              {translate(labelNames[label])}
            </option>
          ))}
        </select>
      </span>
      <button
        type="button"
        className="board-pill"
        aria-pressed={filter.ownOnly}
        onClick={() => onFilter({ ...filter, ownOnly: !filter.ownOnly })}
      >
        <PersonIcon size={16} />
        {translate('My cards')}
      </button>
      {isFilterSet(filter) && (
        <Button variant="subtle" leftIcon={<XIcon />} onClick={() => onFilter(noFilter)}>
          {translate('Clear filters')}
        </Button>
      )}
      <span className="board-pill board-choice board-jump">
        <ListIcon size={16} />
        <select
          aria-label={translate('Jump to list')}
          value=""
          onChange={({ target }) => onJump(target.value)}
        >
          <option value="" disabled>
            {translate('Jump to list')}
          </option>
          {lists.map(({ id, title }) => (
            <option key={id} value={id}>
              {title}
            </option>
          ))}
        </select>
      </span>
      <fieldset className="tab-bar" aria-label={translate('Board layout')}>
        {layouts.map(({ id, Icon, label, name }) => (
          <button
            key={id}
            type="button"
            className="tab"
            aria-label={translate(label)}
            aria-pressed={id === layout}
            onClick={() => onLayout(id)}
          >
            <Icon size={17} />
            <span>{translate(name)}</span>
          </button>
        ))}
      </fieldset>
      <IconButton label={translate('Board activity')} onClick={() => onPanel('activity')}>
        <HistoryIcon />
      </IconButton>
      <IconButton label={translate('Archived items')} onClick={() => onPanel('archive')}>
        <ArchiveIcon />
      </IconButton>
    </div>
  );
}
