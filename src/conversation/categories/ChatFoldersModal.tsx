/*
 * Lets somebody pick the folder a conversation shows, return to all messages, make a folder or go
 * on to sorting with AI. The list is held back until both the stored folders and the first
 * messages are there, because opening a folder records the newest loaded message. Picking a row
 * and creating a folder end in the same function, which sets the active branch and closes. Errors
 * from the form and the locked state share one alert, while a failed read without data gets its
 * own text and a retry.
 */
import './folders.css';
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { useAiMode } from '@/ai/useAiMode';
import { describeError } from '@/api/errors';
import { readFailure } from '@/api/readFailure';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { searchFor } from '@/lib/searchText';
import { useMessageStore } from '@/messaging/store/messageStore';
import { Button } from '@/ui/controls/Button';
import { Spinner } from '@/ui/controls/Spinner';
import { hapticLight } from '@/ui/haptics';
import { AiIcon, CheckIcon, FolderIcon, FolderPlusIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { SearchInput } from '@/ui/search/SearchInput';
import { showBranch, useActiveBranchStore } from './activeBranchStore';
import type { DialogCategory } from './categoriesDocument';
import { NewFolderForm } from './NewFolderForm';
import { CategoriesError, categoriesQuery } from './storedCategories';

/** With so many, all of them are still in view. */
const FEW_FOLDERS = 5;

interface FolderRowProps {
  sign: ReactNode;
  name: string;
  /**
   * Left out for the row of all messages. An empty folder still shows its 0, as only undefined
   * hides the number.
   */
  count?: number;
  isActive: boolean;
  onPress: () => void;
}

function FolderRow({ sign, name, count, isActive, onPress }: FolderRowProps) {
  return (
    <button type="button" className="list-row" aria-pressed={isActive} onClick={onPress}>
      <span aria-hidden="true" className="folder-sign">
        {sign}
      </span>
      <span className="grow truncate font-medium">
        <bdi>{name}</bdi>
      </span>
      {count !== undefined && (
        <span className="shrink-0 text-muted text-sm tabular-nums">{formatNumber(count)}</span>
      )}
      {isActive && <CheckIcon size={18} className="shrink-0 text-accent-ink" />}
    </button>
  );
}

interface FolderListProps {
  folders: readonly DialogCategory[];
  activeId: string | undefined;
  /**
   * Null stands for all messages.
   */
  onChoose: (folderId: string | null) => void;
}

/**
 * The row of all messages stays in place whatever is typed, since only the folders are filtered.
 * It is marked active when no folder has the active id, which also covers an active folder that
 * has since been removed. The search field appears from the sixth folder on.
 */
function FolderList({ folders, activeId, onChoose }: FolderListProps) {
  const [typed, setTyped] = useState('');
  const isWanted = searchFor(typed.trim());
  const found = folders.filter(({ name }) => isWanted(name));
  return (
    <>
      {folders.length > FEW_FOLDERS && (
        <SearchInput value={typed} placeholder={translate('Search folders')} onType={setTyped} />
      )}
      <div>
        <FolderRow
          sign={<FolderIcon size={20} />}
          name={translate('All messages')}
          isActive={!folders.some(({ id }) => id === activeId)}
          onPress={() => onChoose(null)}
        />
        {found.map(({ id, emoji, name, messageIds }) => (
          <FolderRow
            key={id}
            sign={emoji}
            name={name}
            count={messageIds.length}
            isActive={id === activeId}
            onPress={() => onChoose(id)}
          />
        ))}
      </div>
    </>
  );
}

function SortWithAi({ onPress }: { onPress: () => void }) {
  // Being offline disables the button. Lacking Pro only adds a hint as its title, and a press
  // still goes through to onPress.
  const { online, proGranted } = useAiMode();
  return (
    <Button
      variant="secondary"
      disabled={!online}
      title={proGranted ? undefined : translate('Osmire AI Pro required')}
      leftIcon={<AiIcon />}
      onClick={onPress}
    >
      {translate('Sort with AI')}
    </Button>
  );
}

interface ChatFoldersModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  onSortWithAi: () => void;
}

/** The folders of a conversation, of which it shows one or all. */
export function ChatFoldersModal(props: ChatFoldersModalProps) {
  const { open, onClose, dialogId, onSortWithAi } = props;
  useLanguage();
  const reading = useQuery({ ...categoriesQuery(dialogId), enabled: open });
  // What comes while a folder is open is kept in it. Opened before the first page, it would take in all of that.
  const isLoaded = useMessageStore(({ byDialog }) => byDialog[dialogId]?.loaded === true);
  // Treating the folders as absent keeps the list hidden and New folder disabled. Otherwise
  // showBranch would find no loaded message and record since as 0, and each stored message, with
  // its positive id, would count as later.
  const data = isLoaded ? reading.data : undefined;
  const error = readFailure(reading);
  const activeId = useActiveBranchStore(({ active }) => active[dialogId]?.categoryId);
  // The form is mounted only while this is true, so hiding it also drops what was typed there.
  const [isCreating, setCreating] = useState(false);
  const [failure, setFailure] = useState('');
  const folders = data?.document.categories ?? [];
  const isLocked = data?.locked === true;
  // An error from creating a folder goes before the notice about locked folders. With neither, the
  // value is false or empty and no alert is drawn.
  const trouble = failure || (isLocked && describeError(new CategoriesError('LOCKED')));

  // Resets what belongs to one visit, so that a form left open or an old error does not greet the
  // next one.
  function close() {
    setCreating(false);
    setFailure('');
    onClose();
  }

  // Also called with the id of a folder just created, which is thus opened at once. Null records
  // no starting message, whereas an id is stored together with the newest loaded one.
  function choose(folderId: string | null) {
    hapticLight();
    showBranch(dialogId, folderId);
    close();
  }

  return (
    <Modal
      open={open}
      onClose={close}
      size="sm"
      title={translate('Chat folders')}
      initialFocus="panel"
      footer={
        <>
          <Button
            variant="secondary"
            leftIcon={<FolderPlusIcon />}
            aria-expanded={isCreating}
            disabled={!data || isLocked}
            onClick={() => {
              // Showing or hiding the form also clears the last error, which belonged to an
              // earlier try.
              setCreating(!isCreating);
              setFailure('');
            }}
          >
            {translate('New folder')}
          </Button>
          <SortWithAi
            onPress={() => {
              // The folders are closed first, so that they do not stay open over what sorting
              // brings up.
              close();
              onSortWithAi();
            }}
          />
        </>
      }
    >
      <div className="folders">
        {isCreating && (
          <NewFolderForm
            dialogId={dialogId}
            disabled={!data || isLocked}
            onError={setFailure}
            onCreated={choose}
          />
        )}
        {trouble && (
          <p role="alert" className="text-danger text-sm">
            {trouble}
          </p>
        )}
        {data && <FolderList folders={folders} activeId={activeId} onChoose={choose} />}
        {data && folders.length === 0 && !isLocked && (
          <p className="text-muted text-sm">
            {translate(
              'Keep related messages together. Create a folder for a topic, plan or project.',
            )}
          </p>
        )}
        {!data && error === null && <Spinner className="mx-auto my-6" />}
        {!data && error !== null && (
          <div className="grid justify-items-center gap-3 py-4 text-center">
            <p className="text-muted">{describeError(error)}</p>
            <Button variant="secondary" onClick={() => reading.refetch()}>
              {translate('Try again')}
            </Button>
          </div>
        )}
      </div>
    </Modal>
  );
}
