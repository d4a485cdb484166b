/*
 * Runs the find box of a conversation: what is typed goes as `query` to `useConversationSearch`,
 * and the ids it gives back are walked one at a time. The place is kept as a message id, so the
 * position shown is worked out anew from `results` at each render. The first result is jumped to
 * unasked, the others through the arrow buttons or Enter. Typing forgets the place, which lets the
 * next first result be jumped to again.
 */
import './search.css';
import { type KeyboardEvent, useEffect, useState } from 'react';
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { writingDirection } from '@/ui/forms/writingDirection';
import { ChevronDownIcon, ChevronUpIcon, SearchIcon, XIcon } from '@/ui/icons';
import { SHORTEST_QUERY } from './findMessages';
import { useConversationSearch } from './useConversationSearch';

interface ConversationSearchBarProps {
  dialogId: number;
  /** The server cannot read the messages, and is not asked. */
  isEncrypted: boolean;
  onClose: () => void;
}

/** Finds messages of the open conversation and steps through them. */
export function ConversationSearchBar({
  dialogId,
  isEncrypted,
  onClose,
}: ConversationSearchBarProps) {
  useLanguage();
  const [query, setQuery] = useState('');
  const search = useConversationSearch(dialogId, query, isEncrypted);
  const { results, isSearching, isReadingOn } = search;
  const isWanted = query.trim().length >= SHORTEST_QUERY;
  // By its id: a message that arrives meanwhile must not move the place.
  const [current, setCurrent] = useState<{ dialogId: number; id: number } | null>(null);
  // A place chosen in another conversation counts as none, so a change of `dialogId` starts afresh
  // at the first result.
  const currentId = current?.dialogId === dialogId ? current.id : null;
  // `indexOf` gives -1 when no place is set or its message has left the results; both fall back to
  // the first result.
  const index = Math.max(0, results.indexOf(currentId ?? 0));
  useBackHandler(true, onClose);

  const best = results[0];
  // biome-ignore lint/correctness/useExhaustiveDependencies: other words begin at their own first match
  useEffect(() => {
    // Jumps once per search: results that come in later find a place already set and leave the
    // list where it is. `query` is a dependency because longer words may keep the same `best`, and
    // without it the effect would not run again after typing cleared the place.
    if (best === undefined || currentId !== null) return;
    setCurrent({ dialogId, id: best });
    void jumpToMessage(best, dialogId);
  }, [query, best, dialogId]);

  function step(by: 1 | -1) {
    // Wraps at both ends: with 3 results, going -1 from index 0 gives (0 - 1 + 3) % 3 = 2. With no
    // results the remainder is NaN, so `next` is undefined and nothing moves.
    const next = results[(index + by + results.length) % results.length];
    if (next === undefined) return;
    setCurrent({ dialogId, id: next });
    void jumpToMessage(next, dialogId);
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Enter') return;
    event.preventDefault();
    step(event.shiftKey ? -1 : 1);
  }

  function counter() {
    if (!isWanted || isSearching) return null;
    if (results.length > 0) return `${formatNumber(index + 1)} / ${formatNumber(results.length)}`;
    // No verdict while older messages are still being read, since a match may yet turn up.
    if (isReadingOn) return null;
    return search.isPartial ? translate('No results so far') : translate('No results');
  }

  return (
    <search className="conversation-search">
      <SearchIcon size={18} className="text-faint" />
      <input
        type="search"
        enterKeyHint="search"
        dir={writingDirection(query)}
        // biome-ignore lint/a11y/noAutofocus: whoever opens the search wants to type
        autoFocus
        aria-label={translate('Search this conversation')}
        placeholder={translate('Search this conversation…')}
        value={query}
        onChange={(event) => {
          setQuery(event.target.value);
          setCurrent(null);
        }}
        onKeyDown={onKeyDown}
      />
      <span role="status" className="conversation-search-count">
        {counter()}
      </span>
      {isWanted && (isSearching || isReadingOn) && <Spinner size={16} />}
      <IconButton
        label={translate('Previous match')}
        disabled={results.length === 0}
        onClick={() => step(1)}
      >
        <ChevronUpIcon />
      </IconButton>
      <IconButton
        label={translate('Next match')}
        disabled={results.length === 0}
        onClick={() => step(-1)}
      >
        <ChevronDownIcon />
      </IconButton>
      <IconButton label={translate('Close search')} onClick={onClose}>
        <XIcon />
      </IconButton>
    </search>
  );
}
