/*
 * Holds the open state of the dialogs around the chat list and renders them. `useListDialogs`
 * keeps one record of flags and gives out an `open` and a `close` for each name; its result is
 * passed to `ListDialogs`, which ties every name to a part loaded through a dynamic import.
 * Dialogs open one another through the same controls, and an opening conversation closes those
 * that are open.
 */
import { memo, useCallback, useMemo, useState } from 'react';
import { GlobalSearch } from '@/chat-list/search/lazyGlobalSearch';
import { useWhenConversationOpens } from '@/page/useWhenConversationOpens';
import { DialogOnDemand } from '@/ui/overlays/DialogOnDemand';
import { lazyPart } from '@/ui/overlays/lazyPart';

/**
 * Made once at module level, so that each part stays the same component across renders. There are
 * fewer parts than names: "group" and "channel" share `create`, and both searches share `search`.
 */
const dialogs = {
  newChat: lazyPart(async () => ({
    default: (await import('@/chat-list/new-conversation/NewChatDialog')).NewChatDialog,
  })),
  create: lazyPart(async () => ({
    default: (await import('@/chat-list/new-conversation/CreateGroupChannelDialog'))
      .CreateGroupChannelDialog,
  })),
  search: GlobalSearch,
  folders: lazyPart(async () => ({
    default: (await import('@/chat-list/folders/FolderManagerDialog')).FolderManagerDialog,
  })),
  contacts: lazyPart(async () => ({
    default: (await import('@/chat-list/contacts/ContactsDialog')).ContactsDialog,
  })),
  direct: lazyPart(async () => ({
    default: (await import('@/calls/direct/screen/DirectConnectModal')).DirectConnectModal,
  })),
  help: lazyPart(async () => ({ default: (await import('./KeyboardHelp')).KeyboardHelp })),
};

/**
 * These names are the keys of the state and of `controls` alike. The cast in `ListDialogs` relies
 * on that, so a new name has to be added in both places.
 */
type ListDialog =
  | 'newChat'
  | 'group'
  | 'channel'
  | 'search'
  | 'searchFurther'
  | 'folders'
  | 'contacts'
  | 'direct'
  | 'help';

/**
 * A name that is missing counts as closed.
 */
type OpenDialogs = Readonly<Partial<Record<ListDialog, boolean>>>;

/** Which dialogs of the list are open. One may open another before it closes itself. */
export function useListDialogs(initial: OpenDialogs) {
  // `initial` counts at the first render only; later values change nothing.
  const [openDialogs, setOpenDialogs] = useState(initial);
  // Updates from the previous state, so that two calls in one event add up. When `newChat` opens
  // `group` and then closes, the result is `newChat: false, group: true`; spreading a captured
  // record would lose the first change.
  const set = useCallback(
    (name: ListDialog, isOpen: boolean) =>
      setOpenDialogs((before) => ({ ...before, [name]: isOpen })),
    [],
  );
  // Keeps the same functions for the life of the component, so that `memo` on `ListDialogs` can
  // skip renders in which nothing else changed.
  const controls = useMemo(() => {
    const of = (name: ListDialog) => ({
      open: () => set(name, true),
      close: () => set(name, false),
    });
    return {
      newChat: of('newChat'),
      group: of('group'),
      channel: of('channel'),
      search: of('search'),
      searchFurther: of('searchFurther'),
      folders: of('folders'),
      contacts: of('contacts'),
      direct: of('direct'),
      help: of('help'),
    };
  }, [set]);
  return { openDialogs, controls };
}

interface ListDialogsProps extends ReturnType<typeof useListDialogs> {
  /** What the contacts are searched for when they open by themselves. */
  contactQuery: string;
  /** What was searched in the list in vain, while it is searched everywhere. */
  searchQuery: string;
}

export const ListDialogs = memo(function ListDialogs({
  openDialogs,
  controls,
  contactQuery,
  searchQuery,
}: ListDialogsProps) {
  const { newChat, group, channel, search, searchFurther, folders, contacts, direct, help } =
    controls;
  const isOpen = (name: ListDialog) => openDialogs[name] === true;
  // The address asks once. Whoever opens the contacts later begins with an empty search.
  const [initialQuery, setInitialQuery] = useState(contactQuery);
  // Empties the query along with closing, so the one from `contactQuery` serves only the first
  // opening.
  const closeContacts = useCallback(() => {
    setInitialQuery('');
    contacts.close();
  }, [contacts]);
  useWhenConversationOpens(() => {
    for (const name of Object.keys(controls) as ListDialog[]) {
      // Each `close` stores a new record even if the flag was already false, so calling it for
      // closed dialogs would cause a render for nothing.
      if (isOpen(name)) controls[name].close();
    }
  });
  return (
    <>
      <DialogOnDemand
        part={dialogs.newChat}
        open={isOpen('newChat')}
        onClose={newChat.close}
        onNewGroup={group.open}
        onNewChannel={channel.open}
        onOpenContacts={contacts.open}
      />
      <DialogOnDemand
        part={dialogs.create}
        kind="group"
        open={isOpen('group')}
        onClose={group.close}
      />
      <DialogOnDemand
        part={dialogs.create}
        kind="channel"
        open={isOpen('channel')}
        onClose={channel.close}
      />
      <DialogOnDemand part={dialogs.search} open={isOpen('search')} onClose={search.close} />
      <DialogOnDemand
        part={dialogs.search}
        open={isOpen('searchFurther')}
        onClose={searchFurther.close}
        initialQuery={searchQuery}
      />
      <DialogOnDemand part={dialogs.folders} open={isOpen('folders')} onClose={folders.close} />
      <DialogOnDemand
        part={dialogs.contacts}
        open={isOpen('contacts')}
        onClose={closeContacts}
        initialQuery={initialQuery}
      />
      <DialogOnDemand part={dialogs.direct} open={isOpen('direct')} onClose={direct.close} />
      <DialogOnDemand part={dialogs.help} open={isOpen('help')} onClose={help.close} />
    </>
  );
});
