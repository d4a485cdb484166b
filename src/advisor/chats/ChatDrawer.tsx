/*
 * Lists the chats in labelled groups inside a modal, with a search that narrows them. The
 * sessions, the open state and the active chat belong to the parent; only the search words are
 * kept here. Each row reports what was chosen, the drawer adds the id of the session and passes it
 * up, and the changed list returns as props.
 */
import './chats.css';
import { useMemo, useState } from 'react';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { SearchInput } from '@/ui/search/SearchInput';
import { AdvisorSessionItem } from './AdvisorSessionItem';
import type { AdvisorSession } from './advisorChat';
import { groupChats } from './chatGroups';

/**
 * The search field appears from the third chat on. All chats are counted and not the matches, so
 * the field does not vanish while somebody narrows the list.
 */
const FEW = 2;

interface ChatDrawerProps {
  /**
   * The drawer never closes itself: after a choice, too, it stays until the parent sets this to
   * false.
   */
  open: boolean;
  onClose: () => void;
  sessions: readonly AdvisorSession[];
  /**
   * Without an active chat no row is marked, as no session has an undefined id.
   */
  activeId: string | undefined;
  onNew: () => void;
  onSelect: (id: string) => void;
  onRename: (id: string, title: string) => void;
  onDelete: (id: string) => void;
}

/** All chats with the advisor, the latest first. */
export function ChatDrawer(props: ChatDrawerProps) {
  const { open, onClose, sessions, activeId, onNew, onSelect, onRename, onDelete } = props;
  useLanguage();
  const [search, setSearch] = useState('');
  // A closed drawer groups nothing, however often the sessions change. As `open` is among the
  // dependencies, the groups are made anew at each opening. An empty result, from no chats or no
  // match, shows the same message.
  const groups = useMemo(
    () => (open ? groupChats(sessions, search) : []),
    [open, sessions, search],
  );
  return (
    <Modal
      open={open}
      onClose={onClose}
      bare
      ariaLabel={translate('Chat History')}
      initialFocus="panel"
    >
      <div className="chat-drawer">
        <header>
          <h2>
            {translate('Chat History')} <small>{formatNumber(sessions.length)}</small>
          </h2>
          <IconButton label={translate('Close chat history')} onClick={onClose}>
            <XIcon />
          </IconButton>
        </header>
        <Button variant="subtle" fullWidth onClick={onNew}>
          {translate('+ New Chat')}
        </Button>
        {sessions.length > FEW && (
          <SearchInput
            value={search}
            placeholder={translate('Search chats...')}
            onType={setSearch}
            rightSlot={
              search !== '' && (
                <IconButton
                  size="sm"
                  label={translate('Clear search')}
                  onClick={() => setSearch('')}
                >
                  <XIcon />
                </IconButton>
              )
            }
          />
        )}
        <div className="chat-groups">
          {groups.map((group) => (
            <section key={group.label}>
              <h3>{translate(group.label)}</h3>
              <ul>
                {group.sessions.map((session) => (
                  <AdvisorSessionItem
                    key={session.id}
                    session={session}
                    isActive={session.id === activeId}
                    onSelect={() => onSelect(session.id)}
                    onRename={(title) => onRename(session.id, title)}
                    onDelete={() => onDelete(session.id)}
                  />
                ))}
              </ul>
            </section>
          ))}
          {groups.length === 0 && <p role="status">{translate('No conversations found.')}</p>}
        </div>
      </div>
    </Modal>
  );
}
