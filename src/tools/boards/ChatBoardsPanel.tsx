/*
 * Shows the boards of a conversation in a dialog and adds further ones, either from the person's
 * own boards or from a form for a new one. The parts shown here work from one `useChatBoards`
 * result, so they share its busy flag, and its error appears once, at the bottom. The chosen
 * access is kept here and goes along with each share or creation. While work is under way the
 * dialog cannot be dismissed; when it ends with `true`, the dialog closes itself.
 */
import './boardColors.css';
import './chatBoardsPanel.css';
import { useId, useState } from 'react';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { useInSight } from '@/ui/controls/useInSight';
import { ErrorIcon, LockIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { ConnectedBoards } from './ConnectedBoards';
import { NewBoardForm } from './NewBoardForm';
import { OwnBoards } from './OwnBoards';
import { type ChatRole, type SharedBoard, useChatBoards } from './useChatBoards';

/**
 * The render compares the selected tab with `shareTab` by identity, so the state must hold these
 * very objects, not copies with the same id.
 */
const shareTab: Tab = { id: 'share', label: text('Share a board') };
const createTab: Tab = { id: 'create', label: text('New board') };
const tabs = [shareTab, createTab];

/**
 * The labels are only marked with `text` here and go through `translate` at render, so a module
 * constant does not fix them to one language.
 */
const roles: readonly { role: ChatRole; label: string }[] = [
  { role: 'editor', label: text('Can edit') },
  { role: 'viewer', label: text('View only') },
];

interface ChatBoardsPanelProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  /** Sends the message that shows the board; gives whether it was sent. */
  onShare: (board: SharedBoard) => Promise<boolean>;
}

/** Connects boards to a conversation, whose members can open them then. */
export function ChatBoardsPanel({ open, onClose, dialogId, onShare }: ChatBoardsPanelProps) {
  useLanguage();
  const panelId = useId();
  const [tab, setTab] = useState(shareTab);
  // Lives here and not in the tabs, so that the choice outlasts a switch between them. It is read
  // at the moment of sharing or creating; pressing another chip changes no board that is connected
  // already.
  const [access, setAccess] = useState<ChatRole>('editor');
  const boards = useChatBoards(dialogId, open, onShare);
  const alert = useInSight<HTMLParagraphElement>(boards.error);

  // Only `true` closes the dialog. With `false` it stays open, so that the error below can be read
  // and the same step tried again.
  async function closeWhenDone(work: Promise<boolean>) {
    if (await work) onClose();
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissable={!boards.isBusy}
      size="lg"
      initialFocus="panel"
      title={translate('Boards in this chat')}
      description={translate('Bring your plans into the conversation.')}
    >
      <div className="chat-boards">
        <ConnectedBoards boards={boards} onClose={onClose} />
        <TabBar
          label={translate('Board actions')}
          tabs={tabs}
          selected={tab}
          onSelect={setTab}
          controls={panelId}
        />
        <div className="chat-boards-access">
          <b>{translate('Access for this chat')}</b>
          {/* biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields, these are buttons */}
          <div role="group" aria-label={translate('Board access for chat members')}>
            {roles.map(({ role, label }) => (
              <button
                key={role}
                type="button"
                className="chip"
                aria-pressed={access === role}
                onClick={() => setAccess(role)}
              >
                {translate(label)}
              </button>
            ))}
          </div>
          <p>
            {translate(
              'Newly connected boards use this access. Existing boards keep their current access.',
            )}
          </p>
        </div>
        <div id={panelId} role="tabpanel" aria-label={translate(tab.label)}>
          {tab === shareTab ? (
            <OwnBoards
              boards={boards}
              onChoose={(boardId) => closeWhenDone(boards.share(boardId, access))}
              onCreate={() => setTab(createTab)}
            />
          ) : (
            <NewBoardForm
              isBusy={boards.isBusy}
              onCreate={(board, onCreated) =>
                closeWhenDone(
                  boards.create(board, access, () => {
                    // Clears the name while the form is still there. The switch of tabs then
                    // removes the form, and with it the chosen color and template, which start
                    // afresh when the tab is opened again.
                    onCreated();
                    // Where the new board stands, should it have to be shared once more.
                    setTab(shareTab);
                  }),
                )
              }
            />
          )}
        </div>
        {boards.error && (
          <p ref={alert} role="alert" className="chat-boards-error">
            <ErrorIcon size={18} />
            {boards.error}
          </p>
        )}
        <p className="chat-boards-note">
          <LockIcon size={15} />
          {translate(
            'Board content is stored on Osmire’s server. The board reference is sent through this chat’s encryption.',
          )}
        </p>
      </div>
    </Modal>
  );
}
