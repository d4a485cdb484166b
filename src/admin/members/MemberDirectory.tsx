/*
 * Lists accounts page by page with a search, and opens the chosen one in a detail card below.
 * Search text and page number together make up the question put to the server, and its total gives
 * the number of pages. The list stays mounted while a card is open, so closing the card can return
 * the focus to the row it came from. Changes and deletions in the card come back as callbacks that
 * reload the list.
 */
import { useEffect, useRef, useState } from 'react';
import { AccountLine } from '@/admin/AccountLine';
import { adminApi } from '@/admin/adminApi';
import { NotLoaded } from '@/admin/NotLoaded';
import { useAnswer } from '@/admin/useAnswer';
import { describeApiError } from '@/api/errors';
import type { MemberSummary, StaffRecord } from '@/contract/admin';
import { formatRelativeTime } from '@/i18n/dates';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { SettingsSection } from '@/ui/forms/SettingsSection';
import { ChevronEndIcon, ChevronStartIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { SearchInput } from '@/ui/search/SearchInput';
import { BannedTag } from './BannedTag';
import { MemberDetail } from './MemberDetail';

/**
 * Serves as the limit of a request, as the step of its offset and as the divisor for pageCount, so
 * the three cannot drift apart.
 */
const PAGE_SIZE = 25;
const SEARCH_DELAY = 250;

/**
 * The data-member attribute is what close() searches for to give the focus back; renaming it here
 * alone would break that.
 */
function MemberRow({ member, onOpen }: { member: MemberSummary; onOpen: () => void }) {
  const { joinedAt, lastSeenAt, bannedAt } = member;
  return (
    <button type="button" data-member={member.id} className="list-row" onClick={onOpen}>
      <AccountLine
        account={member}
        badge={bannedAt !== null && <BannedTag />}
        detail={translate('joined {0}', [formatRelativeTime(joinedAt)])}
      />
      <small className="member-seen">
        {lastSeenAt === null
          ? translate('never seen')
          : translate('seen {0}', [formatRelativeTime(lastSeenAt)])}
      </small>
    </button>
  );
}

interface PagerProps {
  /**
   * Counts from 1.
   */
  page: number;
  count: number;
  /**
   * Gets the number of the page to go to, not a step.
   */
  onTurn: (page: number) => void;
}

/**
 * Next is disabled with >= because the page can lie past the end for a moment after the list has
 * shrunk. On page 3 of 2, Previous still leads to page 2.
 */
function Pager({ page, count, onTurn }: PagerProps) {
  return (
    <nav className="member-pager" aria-label={translate('Pages of the directory')}>
      <Button
        variant="secondary"
        leftIcon={<ChevronStartIcon />}
        disabled={page === 1}
        onClick={() => onTurn(page - 1)}
      >
        {translate('Previous')}
      </Button>
      <span>{translate('Page {0} of {1}', [page, count])}</span>
      <Button
        variant="secondary"
        rightIcon={<ChevronEndIcon />}
        disabled={page >= count}
        onClick={() => onTurn(page + 1)}
      >
        {translate('Next')}
      </Button>
    </nav>
  );
}

/** Every account of the server, and the one that was chosen. */
export function MemberDirectory({ staff }: { staff: StaffRecord }) {
  useLanguage();
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  // Null means that no card is open. The id is also the key of MemberDetail, so another account
  // starts with a fresh card.
  const [openId, setOpenId] = useState<number | null>(null);
  // Stands in a live region, so that screen readers announce a deletion.
  const [status, setStatus] = useState('');
  const directory = useRef<HTMLDivElement>(null);
  // The key uses the trimmed text: "ada" and "ada " on page 1 are both "1 ada". Page 3 asks for 25
  // accounts from offset 50.
  const { data, error, isLoading, reload } = useAnswer(
    `${page} ${search.trim()}`,
    () => adminApi.listMembers(search, PAGE_SIZE, (page - 1) * PAGE_SIZE),
    {
      delay: SEARCH_DELAY,
      onFailure: (failure) => toast.error('Could not load members', describeApiError(failure)),
    },
  );
  // A total of 51 gives 3 pages. An empty result and a missing answer both give 1, so the count
  // does not fall to 0.
  const pageCount = Math.max(1, Math.ceil((data?.total ?? 0) / PAGE_SIZE));

  // With 51 accounts, deleting the only one on page 3 leaves 2 pages, and the page moves to 2. The
  // null check matters: without an answer pageCount is 1, and any later page would be thrown back
  // to the first.
  useEffect(() => {
    // The last account of the last page may have been deleted.
    if (data !== null && page > pageCount) setPage(pageCount);
  }, [data, page, pageCount]);

  // The focus moves before the card goes, as it would otherwise be lost with the Back button. If a
  // search or another page has removed the row, the directory itself takes it.
  function close() {
    const row = directory.current?.querySelector<HTMLElement>(`[data-member="${openId}"]`);
    (row ?? directory.current)?.focus();
    setOpenId(null);
  }

  // Focuses the directory and not the row, since the row's account is gone.
  function showDeleted(message: string) {
    setStatus(message);
    setOpenId(null);
    reload();
    directory.current?.focus({ preventScroll: true });
    directory.current?.scrollIntoView();
  }

  return (
    <>
      <div ref={directory} tabIndex={-1} className="member-directory">
        <SettingsSection
          title={translate('Member directory')}
          description={
            data && translate(plural(data.total, '{0} account', '{0} accounts'), [data.total])
          }
        >
          <p role="status" className="record-status">
            {status}
          </p>
          <SearchInput
            value={search}
            onType={(typed) => {
              setSearch(typed);
              // The old page may not exist in the new result.
              setPage(1);
            }}
            placeholder={translate('Search by username or display name')}
            aria-label={translate('Search member directory')}
            rightSlot={isLoading && <Spinner className="me-3" />}
          />
          {error !== null && <NotLoaded isLoading={isLoading} onRetry={reload} />}
          {data?.members.length === 0 && !isLoading && error === null && (
            <p>{translate('No accounts match that search.')}</p>
          )}
          {data !== null && data.members.length > 0 && (
            <ul className="account-list">
              {data.members.map((member) => (
                <li key={member.id}>
                  <MemberRow member={member} onOpen={() => setOpenId(member.id)} />
                </li>
              ))}
            </ul>
          )}
          {pageCount > 1 && <Pager page={page} count={pageCount} onTurn={setPage} />}
        </SettingsSection>
      </div>
      {openId !== null && (
        <MemberDetail
          key={openId}
          memberId={openId}
          staff={staff}
          onClose={close}
          onChanged={reload}
          onDeleted={showDeleted}
        />
      )}
    </>
  );
}
