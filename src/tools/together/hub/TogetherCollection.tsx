/*
 * Lists what a conversation holds of one kind, page by page, with a button to make more. The query
 * is shared by all kinds, so its pages are mixed and get filtered here after loading. Memories can
 * also be searched: each row receives the text as its question, and while there is a search, older
 * pages are fetched one after another so that they can take part. Without a search, older items
 * wait for the button.
 */
import { useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { readFailure } from '@/api/readFailure';
import type { TogetherItem } from '@/contract/together';
import { formatDate } from '@/i18n/dates';
import { formatNumber, translate } from '@/i18n/translate';
import { describeUnlockRule } from '@/tools/together/conditional/unlockRules';
import { SharedMemoryRow } from '@/tools/together/memories/SharedMemoryRow';
import { isClosed, togetherListQuery } from '@/tools/together/togetherApi';
import type { TogetherKindInfo } from '@/tools/together/togetherKinds';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { PlusIcon } from '@/ui/icons';
import { SearchInput } from '@/ui/search/SearchInput';

/**
 * Milliseconds between a search wanting more and the next page being fetched.
 */
const SEARCH_PAUSE = 300;

/**
 * Any status but these two reads as waiting. Closed items do not get this far, as the list leaves
 * them out.
 */
function describeProgress({ status }: TogetherItem): string {
  if (status === 'matched') return translate('A common yes');
  if (status === 'released') return translate('Unlocked');
  return translate('Waiting safely');
}

interface TogetherCollectionProps {
  userId: number;
  dialogId: number;
  kind: TogetherKindInfo;
  onOpen: (itemId: string) => void;
  onCreate: () => void;
}

/** Everything of one kind that the people of a conversation have made. */
export function TogetherCollection(props: TogetherCollectionProps) {
  const { userId, dialogId, kind, onOpen, onCreate } = props;
  // Renamed because JSX takes a lowercase tag for an HTML element.
  const { icon: Icon } = kind;
  // The search field is shown for memories alone.
  const [search, setSearch] = useState('');
  const list = useInfiniteQuery(togetherListQuery(userId, dialogId));
  const { data, hasNextPage, isFetchingNextPage, isFetchNextPageError } = list;
  const { fetchNextPage } = list;
  const hasFailed = readFailure(list) !== null;
  // Undefined until the first page arrives, which differs from an empty list. A page of 20 items
  // with 3 of this kind adds 3 rows, and a page may add none. That is why the empty state also
  // waits until no further page is left, and why the count in the heading covers loaded items
  // only.
  const items = data?.pages
    .flatMap((page) => page.items)
    .filter((item) => item.kind === kind.kind && !isClosed(item));

  // Spaces alone do not start the loading of older pages.
  const isSearching = search.trim() !== '';
  // After a failure the button is there.
  const wantsMore = isSearching && hasNextPage && !isFetchingNextPage && !isFetchNextPageError;
  // Each run fetches one page. The start of a fetch turns wantsMore off and its end turns it on
  // again, which sets the next timer, until no page is left or one fails. Typing on does not
  // restart the pause, since wantsMore stays true meanwhile.
  useEffect(() => {
    if (!wantsMore) return;
    const timer = setTimeout(() => void fetchNextPage(), SEARCH_PAUSE);
    // Clearing the search or leaving within the pause cancels the fetch that was planned.
    return () => clearTimeout(timer);
  }, [wantsMore, fetchNextPage]);

  // A failure gets its message here only while there is no data; pages already loaded stay on
  // screen. Rows without a title are named after their unlock rule.
  return (
    <>
      <div className="together-head">
        <h3>
          {translate('In this conversation')} <small>{formatNumber(items?.length ?? 0)}</small>
        </h3>
        <Button size="sm" leftIcon={<PlusIcon />} onClick={onCreate}>
          {translate('Create')}
        </Button>
      </div>
      {kind.kind === 'memory' && (
        <div className="form-field">
          <SearchInput
            type="search"
            placeholder={translate('Ask or search our approved memories…')}
            value={search}
            onType={setSearch}
          />
          {search !== '' && (
            <p className="form-detail">
              {translate('Answers come directly from memories you both approved, on this device.')}
            </p>
          )}
        </div>
      )}
      {!data && !hasFailed && <p className="text-muted">{translate('Opening…')}</p>}
      {!data && hasFailed && (
        <p role="alert" className="together-error">
          {translate('Could not load this chat’s collection. Try again.')}
        </p>
      )}
      {items?.length === 0 && !hasNextPage && (
        <EmptyState
          icon={<Icon />}
          title={translate('Start something together')}
          description={translate(kind.detail)}
          action={<Button onClick={onCreate}>{translate(kind.title)}</Button>}
        />
      )}
      <div className="together-rows">
        {items?.map((item) =>
          item.kind === 'memory' ? (
            <SharedMemoryRow
              key={item.id}
              item={item}
              question={search}
              onOpen={() => onOpen(item.id)}
            />
          ) : (
            <button
              key={item.id}
              type="button"
              className="list-row together-row"
              onClick={() => onOpen(item.id)}
            >
              <span className="together-sign">
                <Icon size={18} />
              </span>
              <span className="together-row-text">
                <b dir="auto">{item.title || describeUnlockRule(item)}</b>
                <small>
                  {describeProgress(item)} · {formatDate(item.createdAt)}
                </small>
              </span>
            </button>
          ),
        )}
      </div>
      {isSearching && !hasNextPage && items && items.length > 0 && (
        <p className="together-none">{translate('No results')}</p>
      )}
      {hasNextPage && (
        <Button variant="ghost" disabled={isFetchingNextPage} onClick={() => void fetchNextPage()}>
          {isFetchingNextPage ? translate('Searching older items…') : translate('Load older items')}
        </Button>
      )}
    </>
  );
}
