/*
 * Shows the categories of a chat and lets somebody sort, open, delete, clear and jump through
 * them. ChatCategoriesModal decides first: with AI on and no consent there is only the consent
 * card, otherwise Categories is mounted and reads the stored document. Sorting, clearing and
 * deleting go through its run function, which refuses new work while busy and turns failures into
 * toasts. Rows and the locked notice only report clicks, so the busy flag and the expanded row
 * live in Categories.
 */
import { isAbort } from '@/lib/isAbort';
import '@/conversation/categories/folders.css';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { hasAiConsentForDialog } from '@/ai/processingBoundary';
import { type AiMode, useAiMode } from '@/ai/useAiMode';
import { readFailure } from '@/api/readFailure';
import { showBranch } from '@/conversation/categories/activeBranchStore';
import type { LoadedCategories } from '@/conversation/categories/cachedCategories';
import { countIdsAfter } from '@/conversation/categories/categoriesDocument';
import { deleteFolder } from '@/conversation/categories/categoryChanges';
import { categoriesQuery, clearCategories } from '@/conversation/categories/storedCategories';
import { isShown } from '@/conversation/categories/useAutoFileIntoActiveCategory';
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { useE2eeStore } from '@/crypto/identity/e2eeStore';
import { cachedSecurityLevel } from '@/crypto/securityLevels';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useAuthStore } from '@/session/authStore';
import { currentSession } from '@/session/session';
import { Badge } from '@/ui/controls/Badge';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { AiIcon, EncryptedIcon, TagIcon, TrashIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { CategoriesConsentCard } from './CategoriesConsentCard';
import { CategoryRow } from './CategoryRow';
import { LockedCategories } from './LockedCategories';
import type { MergedCategories } from './mergeAiCategories';
import { categorizeErrorMessage, SORTED_MESSAGES, sortChat } from './sortChat';

/** The list closes first. */
const JUMP_MS = 180;

/**
 * Tells the outcome of a sort. A count of zero leaves false in the list, which the filter drops
 * before joining: 1 added and 2 updated give "1 new category, 2 updated", while 0 and 0 leave
 * nothing and lead to the other toast.
 */
function tellSorted({ added, updated }: MergedCategories): void {
  const found = [
    added > 0 && translate(plural(added, '{0} new category', '{0} new categories'), [added]),
    updated > 0 && translate('{0} updated', [updated]),
  ].filter((part) => part !== false);
  if (found.length === 0) {
    toast.success('Nothing new to sort', 'Every message is already in a category.');
  } else toast.success(found.join(translate(', ')), 'Your existing categories were kept.');
}

/** Who sorted the messages last, and what has come since. */
function SortedLine({ dialogId, stored }: { dialogId: number; stored: LoadedCategories }) {
  const { messageCount, generatedBy, generatedByName, coveredTo, encrypted } = stored;
  const me = useAuthStore(({ user }) => user?.id);
  // The selector gives back a number, so the line renders again only when the count changes,
  // although the filtered list is built anew at each store update. Only messages that are loaded
  // can be counted; a dialog without a list counts as empty.
  const newSince = useMessageStore(({ byDialog }) => {
    const shown = byDialog[dialogId]?.items.filter(isShown) ?? [];
    return countIdsAfter(
      coveredTo,
      shown.map(({ id }) => id),
    );
  });
  // A count of zero leaves just "Sorted", and without a name the part that says who did it is left
  // out.
  return (
    <p className="sorted-line">
      <span>
        {messageCount > 0
          ? translate(plural(messageCount, 'Sorted {0} message', 'Sorted {0} messages'), [
              formatNumber(messageCount),
            ])
          : translate('Sorted')}{' '}
        {generatedByName &&
          translate('· by {0}', [generatedBy === me ? translate('you') : generatedByName])}
      </span>
      {newSince > 0 && <Badge tone="accent">{translate('{0} new since', [newSince])}</Badge>}
      {encrypted && (
        <span className="inline-flex items-center gap-1 text-success">
          <EncryptedIcon size={14} />
          {translate('end-to-end')}
        </span>
      )}
    </p>
  );
}

interface NothingYetProps {
  isAiOn: boolean;
  isEncrypted: boolean;
}

/**
 * Encryption matters only to the AI wording; with AI off the text explains how to make categories
 * by hand.
 */
function NothingYet({ isAiOn, isEncrypted }: NothingYetProps) {
  return isAiOn ? (
    <EmptyState
      icon={<AiIcon />}
      title={translate('Not sorted yet')}
      description={
        <>
          {translate(
            'The selected AI model reads the last {0} available messages and groups them into categories you can jump through.',
            [SORTED_MESSAGES],
          )}{' '}
          {isEncrypted && translate('Only the two of you can read the saved result.')}
        </>
      }
    />
  ) : (
    <EmptyState
      icon={<TagIcon />}
      title={translate('No categories yet')}
      description={translate(
        'Create a category from the category bar, then file messages into it as you chat.',
      )}
    />
  );
}

/**
 * Picks one of four sentences: whether the online model is there decides where the reading is said
 * to happen, and encryption decides who is said to be able to read the result.
 */
function Footnote({ online, isEncrypted }: Pick<AiMode, 'online'> & { isEncrypted: boolean }) {
  function words(): string {
    if (online) {
      return isEncrypted
        ? translate(
            'After your consent, the last messages go to Osmire AI Pro. The result is encrypted so only this chat can read it.',
          )
        : translate('Osmire AI Pro sorts this chat. The result is shared with the chat.');
    }
    return isEncrypted
      ? translate(
          'The local model sorts messages on this device. The saved result is encrypted for this chat.',
        )
      : translate(
          'The local model sorts messages on this device. The result is shared with the chat.',
        );
  }
  return <p className="text-muted text-sm">{words()}</p>;
}

interface CategoriesProps {
  dialogId: number;
  isAiOn: boolean;
  onClose: () => void;
}

function Categories({ dialogId, isAiOn, onClose }: CategoriesProps) {
  const reading = useQuery(categoriesQuery(dialogId));
  const { data, refetch } = reading;
  // Looked at only when there is no data at all, see the early return below.
  const error = readFailure(reading);
  const { online, checkingGrant } = useAiMode();
  const areKeysHere = useE2eeStore(({ status }) => status === 'unlocked');
  const [isBusy, setBusy] = useState(false);
  // One id for the whole list, so opening a row closes the one that was open. After that category
  // is deleted the id matches no row.
  const [expandedId, setExpandedId] = useState<string | null>(null);
  const isEncrypted = cachedSecurityLevel(dialogId) !== 'off';
  const categories = data?.document.categories ?? [];
  const isLocked = data?.locked === true;

  // Runs one change with the buttons disabled. It catches whatever the work throws, so callers
  // need not handle a rejection, and the busy flag is cleared after success and failure alike.
  async function run(work: () => Promise<unknown>) {
    // Taken before the work starts: if this session ends meanwhile, its own signal tells so, and
    // the failure that follows is not shown. Without a session nothing is started.
    const session = currentSession();
    if (isBusy || session === null) return;
    setBusy(true);
    try {
      await work();
    } catch (error) {
      // Whoever takes the consent back knows why it ends.
      if (!isAbort(error) && !session.ended.aborted) toast.error(categorizeErrorMessage(error));
    }
    setBusy(false);
  }

  // Checks run from the silent to the spoken: no consent or a grant still being checked does
  // nothing, a missing online model is explained in a toast. Categories that are not loaded or are
  // locked are left alone, since there is no readable list to merge with.
  function sort() {
    if (checkingGrant || !hasAiConsentForDialog(dialogId)) return;
    if (!online) {
      toast.info('Osmire AI Pro unavailable', 'Osmire AI Pro is currently unavailable.');
      return;
    }
    if (!data || isLocked) return;
    void run(async () => {
      // The list is the one of this render. Folders made while AI reads are still kept. An empty
      // result means that there is nothing to tell.
      const merged = await sortChat(dialogId, categories);
      if (merged) tellSorted(merged);
    });
  }

  const clear = () =>
    run(async () => {
      await clearCategories(dialogId);
      // Reached only after the clearing has succeeded, so a failed request leaves the chat on the
      // branch it was showing.
      showBranch(dialogId, null);
    });

  // Closes the modal, then waits for JUMP_MS before scrolling. The timer may fire after this
  // component is gone, so it uses only the ids it was given and sets no state here.
  function jump(messageId: number) {
    onClose();
    setTimeout(async () => {
      // A false answer means that the message was not reached, which is told in a toast because
      // the list is already closed.
      if (await jumpToMessage(messageId, dialogId)) return;
      toast.info('That message is no longer in this chat.');
    }, JUMP_MS);
  }

  // Data comes before the error: when a later read fails, the query still holds the earlier list,
  // and that stays on screen. The spinner and the retry button are for a first read without any
  // data.
  if (!data) {
    return error === null ? (
      <Spinner className="mx-auto my-10" size={26} />
    ) : (
      <EmptyState
        title={translate('Could not load the categories')}
        action={<Button onClick={() => refetch()}>{translate('Try again')}</Button>}
      />
    );
  }
  return (
    <div className="folders">
      {isLocked && <LockedCategories canClear={areKeysHere} isBusy={isBusy} onClear={clear} />}
      {!isLocked && categories.length === 0 && (
        <NothingYet isAiOn={isAiOn} isEncrypted={isEncrypted} />
      )}
      {categories.length > 0 && (
        <>
          <SortedLine dialogId={dialogId} stored={data} />
          <ul>
            {categories.map((category) => (
              <CategoryRow
                key={category.id}
                dialogId={dialogId}
                category={category}
                isExpanded={category.id === expandedId}
                isBusy={isBusy}
                onToggle={() => setExpandedId(category.id === expandedId ? null : category.id)}
                onOpen={() => {
                  // The branch is chosen before closing, so the chat that appears behind the modal
                  // already shows this category.
                  showBranch(dialogId, category.id);
                  onClose();
                }}
                onDelete={() => run(() => deleteFolder(dialogId, category.id))}
                onJump={jump}
              />
            ))}
          </ul>
        </>
      )}
      {isAiOn && (
        <div className="category-actions">
          <div className="flex items-center gap-2">
            <Button
              className="grow"
              disabled={isBusy || checkingGrant || isLocked}
              leftIcon={isBusy ? <Spinner size={16} /> : <AiIcon />}
              onClick={sort}
            >
              {isBusy && translate('Reading the conversation…')}
              {!isBusy && categories.length > 0 && translate('Sort new messages')}
              {!isBusy && categories.length === 0 && translate('Sort this chat')}
            </Button>
            {categories.length > 0 && (
              <IconButton
                variant="surface"
                label={translate('Clear categories')}
                disabled={isBusy}
                onClick={clear}
              >
                <TrashIcon />
              </IconButton>
            )}
          </div>
          <Footnote online={online} isEncrypted={isEncrypted} />
        </div>
      )}
    </div>
  );
}

interface ChatCategoriesModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
}

/** What a conversation has been about: categories of its messages, made by hand or by AI. */
export function ChatCategoriesModal({ open, onClose, dialogId }: ChatCategoriesModalProps) {
  useLanguage();
  const isAiOn = useAiSettingsStore(({ enabled }) => enabled);
  // Either the consent for all chats or the one for this dialog is enough. A dialog without an
  // entry gives undefined, which the strict comparison turns into no: with an entry for 7 alone,
  // dialog 8 still has to ask.
  const hasConsent = useAiSettingsStore(
    ({ allowAllDialogs, e2eeConsent }) => allowAllDialogs || e2eeConsent[dialogId] === true,
  );
  // With AI off nothing has to be allowed and the list is shown at once. While consent is needed
  // Categories is not mounted, so its query is not started from here.
  const needsConsent = isAiOn && !hasConsent;
  const description = isAiOn
    ? translate('What this chat has been about, from the last {0} messages.', [SORTED_MESSAGES])
    : translate('Organize messages into categories you control.');
  return (
    <Modal
      open={open}
      onClose={onClose}
      title={translate('Chat categories')}
      description={!needsConsent && description}
      initialFocus="panel"
    >
      {needsConsent ? (
        <CategoriesConsentCard
          onAllow={() => useAiSettingsStore.getState().grantE2eeConsent(dialogId)}
          onCancel={onClose}
        />
      ) : (
        <Categories dialogId={dialogId} isAiOn={isAiOn} onClose={onClose} />
      )}
    </Modal>
  );
}
