/*
 * Searches for people by name and gathers the chosen ones as chips. The parent owns the list of
 * members: adding and removing both hand it a new array through onChange, and only the typed text
 * is kept here. What is typed runs through the search hook, and its hits, less those already
 * chosen, become the rows that a press or Enter can add.
 */
import { useEffect, useRef, useState } from 'react';
import { moveThroughRows } from '@/chat-list/search/moveThroughRows';
import type { UserSearchHit } from '@/contract/users';
import { translate, useLanguage } from '@/i18n/translate';
import { searchUsers } from '@/messaging/api/people';
import { Avatar } from '@/ui/controls/Avatar';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { FormField } from '@/ui/forms/FormField';
import { XIcon } from '@/ui/icons';
import { NoResults } from '@/ui/search/NoResults';
import { nameOfHit, PersonRow } from '@/ui/search/ResultRow';
import { SearchInput } from '@/ui/search/SearchInput';
import { useTypedSearch } from '@/ui/search/useTypedSearch';

/**
 * Defined once outside the component, so each render passes the search the same array and not a
 * new one.
 */
const nobody: UserSearchHit[] = [];

interface MemberPickerProps {
  /** In the order in which they were chosen. */
  members: readonly UserSearchHit[];
  /**
   * Gets the complete new list, not just the person who was added or removed.
   */
  onChange: (members: UserSearchHit[]) => void;
}

export function MemberPicker({ members, onChange }: MemberPickerProps) {
  useLanguage();
  const [typed, setTyped] = useState('');
  const search = useTypedSearch(typed, nobody, searchUsers);
  // People already chosen are not offered again, which also keeps Enter from adding them twice.
  // With three hits of which one is a member, two rows remain.
  const people = search.found.filter(({ id }) => !members.some((one) => one.id === id));

  // The results open below the end of the form.
  const picker = useRef<HTMLDivElement>(null);
  // Looks at what the search found, not at the filtered rows. If the single hit is already a
  // member, no row is left, but "no results" would be wrong.
  const hasFoundNobody = search.isAnswered && search.found.length === 0;
  const resultCount = people.length;
  useEffect(() => {
    // Runs when the number of rows or the empty answer changes. With "nearest" the page does not
    // move if the picker is already in view.
    if (resultCount > 0 || hasFoundNobody) picker.current?.scrollIntoView({ block: 'nearest' });
  }, [resultCount, hasFoundNobody]);

  function add(person: UserSearchHit) {
    // Appended at the end, which keeps the order of choosing.
    onChange([...members, person]);
    setTyped('');
    // Its row leaves, and the next name is typed here.
    picker.current?.querySelector('input')?.focus();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the field and the rows in it
    <div ref={picker} className="mt-4 grid grid-cols-1 gap-2" onKeyDown={moveThroughRows}>
      <FormField label={translate('Add members')}>
        <SearchInput
          aria-label={translate('Add members')}
          value={typed}
          placeholder={translate('Enter full name or @username')}
          onType={setTyped}
          onKeyDown={({ key }) => {
            const [first] = people;
            // Enter takes the first row. During a search a spinner stands in place of the rows, so
            // Enter must not add somebody who is not on screen.
            if (key === 'Enter' && first && !search.isSearching) add(first);
          }}
        />
      </FormField>
      {members.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {members.map((member) => (
            <li key={member.id} className="member-chip">
              <Avatar src={member.avatar_url} name={nameOfHit(member)} size={20} isNamedBeside />
              <bdi className="truncate">{nameOfHit(member)}</bdi>
              <IconButton
                label={translate('Remove')}
                size="sm"
                onClick={() => onChange(members.filter(({ id }) => id !== member.id))}
              >
                <XIcon size={14} />
              </IconButton>
            </li>
          ))}
        </ul>
      )}
      {search.isSearching ? (
        <Spinner className="mx-auto my-3" />
      ) : (
        people.length > 0 && (
          <div className="-mx-2.5 max-h-52 overflow-y-auto">
            {people.map((person) => (
              <PersonRow key={person.id} person={person} size={32} onPress={() => add(person)} />
            ))}
          </div>
        )
      )}
      {hasFoundNobody && <NoResults query={search.query} />}
    </div>
  );
}
