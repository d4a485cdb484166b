/*
 * Lets people be looked up, saved under a name, renamed, removed and written to, all from one
 * dialog. The one search field serves two lists: useTypedSearch asks the server for people who can
 * be added, while the saved contacts are matched here and the matches moved to the top. Saving and
 * removing run through change, which marks the person as busy and reports failure, and then call
 * personChanged once the server has accepted. ContactsDialog only wraps Contacts in a key, by
 * which its state can be started anew.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useOpenFromDialog } from '@/chat-list/new-conversation/useOpenFromDialog';
import { useOpening } from '@/chat-list/new-conversation/useOpening';
import type { UserSearchHit } from '@/contract/users';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { searchForName, typedUsername } from '@/lib/searchText';
import { deleteContact, saveContact, searchUsers } from '@/messaging/api/people';
import { personChanged } from '@/messaging/api/personChanged';
import { contactsQuery } from '@/messaging/api/queries';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import { ContactIcon, PersonPlusIcon, RetryIcon } from '@/ui/icons';
import { attempt } from '@/ui/overlays/attempt';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { NoResults } from '@/ui/search/NoResults';
import { PersonRow } from '@/ui/search/ResultRow';
import { SearchInput } from '@/ui/search/SearchInput';
import { useTypedSearch } from '@/ui/search/useTypedSearch';
import { ContactRow } from './ContactRow';

interface ContactsDialogProps {
  open: boolean;
  onClose: () => void;
  /**
   * Only the first value after mounting counts, since it is the starting value of a state.
   */
  initialQuery?: string;
}

/**
 * Kept outside the component, so that each render passes the same array and not a new one.
 */
const nobody: UserSearchHit[] = [];

function Contacts({ open, onClose, initialQuery = '' }: ContactsDialogProps) {
  useLanguage();
  const [typed, setTyped] = useState(initialQuery);
  const [busyId, setBusyId] = useState<number | null>(null);
  // One id for the whole list, so at most one editor is open: renaming a second contact closes the
  // first.
  const [renamedId, setRenamedId] = useState<number | null>(null);
  const { openPerson, openingId } = useOpenFromDialog(open, onClose);
  const {
    data: contacts,
    isPending,
    isFetching,
    refetch,
  } = useQuery({
    ...contactsQuery(),
    enabled: open,
  });
  // A closed dialog searches for the empty text, whatever is still in the field.
  const search = useTypedSearch(open ? typed : '', nobody, searchUsers);
  // Adding somebody again would replace the saved name, also before the contacts are there.
  const newPeople = search.found.filter(
    ({ id, contact_alias }) => !contact_alias && !contacts?.some((contact) => contact.id === id),
  );

  // Whoever looks for somebody may have saved them already.
  const isWanted = searchForName(typedUsername(typed));
  // Both names are matched as one text, so the words may be spread over them: 'petra aunt' finds
  // the alias 'Aunt Petra'. The line break keeps the end of one name from running into the start
  // of the other.
  const wanted = contacts?.filter(({ alias, username }) => isWanted(`${alias}\n${username}`)) ?? [];
  // Counts all that the server found, also those left out of newPeople because they are saved
  // already. Before an answer has come, nothing is said about nobody being there.
  const hasFoundNobody = search.isAnswered && search.found.length + wanted.length === 0;

  // Tells whether the work went through, which add needs for its notice. The person stays busy
  // until the whole work has ended, personChanged included.
  async function change(id: number, failure: string, work: () => Promise<unknown>) {
    setBusyId(id);
    const isDone = await attempt(failure, work);
    setBusyId(null);
    return isDone;
  }

  async function add({ id, username, display_name }: UserSearchHit) {
    const isDone = await change(id, text('Could not add contact'), async () => {
      await saveContact({ userId: id, alias: display_name || username });
      // Comes after the save, so a failed one leaves the text and the person found in place for
      // another try.
      setTyped('');
      await personChanged(id);
    });
    if (isDone) toast.success(translate('Added {0}', [username]));
  }

  const rename = (id: number, alias: string) =>
    change(id, text('Could not rename'), async () => {
      await saveContact({ userId: id, alias });
      // Closes the editor only once the name is saved; when saveContact fails this is skipped, and
      // the typed name remains.
      setRenamedId(null);
      await personChanged(id);
    });

  const remove = (id: number) =>
    change(id, text('Could not remove'), async () => {
      await deleteContact(id);
      await personChanged(id);
    });

  function savedContacts() {
    if (contacts === undefined) {
      // Pending alone is not enough: a query paused for want of a network is pending without
      // fetching, and would turn the spinner forever. It gets the button to try again instead.
      if (isPending && isFetching) return <Spinner className="mx-auto my-8" size={24} />;
      return (
        <EmptyState
          icon={<ContactIcon />}
          title={translate('Could not load your contacts')}
          action={
            <Button variant="subtle" leftIcon={<RetryIcon />} onClick={() => refetch()}>
              {translate('Try again')}
            </Button>
          }
        />
      );
    }
    if (contacts.length === 0) {
      // People to add stand just above, so a word about having no contacts would only be in their
      // way.
      if (newPeople.length > 0) return null;
      return (
        <EmptyState
          icon={<ContactIcon />}
          title={translate('No contacts yet')}
          description={translate('Search above to save people with a custom name.')}
        />
      );
    }
    // The set keeps the first place of each contact: with A, B, C saved and C matching, the rows
    // are C, A, B. This works because filter hands on the same objects, which the set compares by
    // identity. Nobody is hidden by a search.
    return (
      <ul>
        {[...new Set([...wanted, ...contacts])].map((contact) => (
          <ContactRow
            key={contact.id}
            contact={contact}
            isBusy={busyId === contact.id || openingId === contact.id}
            isRenamed={renamedId === contact.id}
            onRename={(isRenamed) => setRenamedId(isRenamed ? contact.id : null)}
            onMessage={() => openPerson(contact)}
            onSave={(alias) => rename(contact.id, alias)}
            onRemove={() => remove(contact.id)}
          />
        ))}
      </ul>
    );
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title={translate('Contacts')}
      description={translate('Saved names for people you message.')}
    >
      <div className="grid grid-cols-1 gap-3">
        <SearchInput
          autoFocus
          value={typed}
          placeholder={translate('Enter full name or @username')}
          rightSlot={search.isSearching && <Spinner className="me-3 shrink-0" />}
          onType={setTyped}
        />
        {newPeople.length > 0 && (
          <div className="-mx-2.5 max-h-44 overflow-y-auto">
            {newPeople.map((person) => (
              <PersonRow
                key={person.id}
                person={person}
                size={32}
                disabled={busyId === person.id}
                end={busyId === person.id ? <Spinner /> : <PersonPlusIcon size={18} />}
                onPress={() => add(person)}
              />
            ))}
          </div>
        )}
        {hasFoundNobody && <NoResults query={search.query} />}
        <div className="-mx-2.5 -mb-5 max-h-[48dvh] overflow-y-auto pb-5">{savedContacts()}</div>
      </div>
    </Modal>
  );
}

/** People under names of one's own choice. */
export function ContactsDialog(props: ContactsDialogProps) {
  // A changed key mounts Contacts anew, which empties the renaming and busy states and reads
  // initialQuery again.
  return <Contacts key={useOpening(props.open)} {...props} />;
}
