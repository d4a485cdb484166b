/*
 * Draws a form that searches people by what is typed and adds one of them to the group. Picking a
 * found person and submitting a bare username both end in `add`, which locks the form while the
 * request runs. The typed text belongs to the parent, because it filters the roster there too, so
 * the form changes it only through `onType`.
 */
import { type FormEvent, useState } from 'react';
import type { GroupMember } from '@/contract/groups';
import type { UserSearchHit } from '@/contract/users';
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { typedUsername } from '@/lib/searchText';
import { searchUsers } from '@/messaging/api/people';
import { addMember } from '@/messaging/dialogs/groupMembership';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { PersonPlusIcon, PlusIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { toast } from '@/ui/overlays/toast';
import { NoResults } from '@/ui/search/NoResults';
import { PersonRow } from '@/ui/search/ResultRow';
import { SearchInput } from '@/ui/search/SearchInput';
import { useTypedSearch } from '@/ui/search/useTypedSearch';

/**
 * One shared array, so the search hook is handed the same empty value at every render.
 */
const nobody: UserSearchHit[] = [];

/**
 * Tests the whole name: `ab` is too short, `ab_` passes, and `a-b` fails for its hyphen.
 */
export const isUsername = (name: string) => /^[a-z0-9_]{3,30}$/i.test(name);

interface AddMemberProps {
  dialogId: number;
  members: readonly GroupMember[];
  /** Those among them whom the typed name means. */
  matching: readonly GroupMember[];
  typed: string;
  onType: (typed: string) => void;
}

export function AddMember({ dialogId, members, matching, typed, onType }: AddMemberProps) {
  const [isBusy, setBusy] = useState(false);
  const search = useTypedSearch(typed, nobody, searchUsers);
  // Somebody left out of `members` by the parent can still be found here and added again.
  const people = search.found.filter(({ id }) => !members.some((member) => member.id === id));
  const username = typedUsername(typed);
  const canAdd = !isBusy && isUsername(username);

  // A found person comes with an id, a typed name without one. The field is emptied only on
  // success, so after a failure the same name can be tried again.
  async function add(person: { username: string; id?: number }) {
    setBusy(true);
    const isDone = await attempt(text('Could not add member'), (userId) =>
      addMember(userId, dialogId, person),
    );
    if (isDone) {
      onType('');
      toast.success(translate('Added {0}', [person.username]));
    }
    setBusy(false);
  }

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (canAdd) void add({ username });
  }

  return (
    <form className="members-add" onSubmit={submit}>
      <SearchInput
        value={typed}
        placeholder={translate('Enter full name or @username')}
        enterKeyHint="done"
        onType={onType}
        rightSlot={isBusy && <Spinner className="me-3.5" />}
      />
      <Button type="submit" variant="secondary" disabled={!canAdd} leftIcon={<PersonPlusIcon />}>
        {translate('Add by username')}
      </Button>
      {people.length > 0 && (
        <div className="members-found">
          {people.map((person) => (
            <PersonRow
              key={person.id}
              person={person}
              disabled={isBusy}
              end={<PlusIcon size={18} />}
              onPress={() => add({ id: person.id, username: person.username })}
            />
          ))}
        </div>
      )}
      {search.isAnswered && people.length + matching.length === 0 && (
        <NoResults query={search.query} />
      )}
    </form>
  );
}
