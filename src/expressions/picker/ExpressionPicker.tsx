/*
 * Brings the whole picker together: search field, tabs, lists, status line and the dialogs for
 * preview, adding, deleting and credits. It holds the state that these parts share and passes down
 * callbacks, while the child components draw the lists. Plain emoji go into the message through
 * onEmoji and leave the picker open; expressions go through send, and the picker closes once one
 * is accepted. Adding and deleting run through the same busy state, reload the items and only then
 * close their dialog.
 */
import { type KeyboardEvent, useDeferredValue, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ExpressionItem } from '@/expressions/catalogue/expressionItem';
import { importExpressionFiles } from '@/expressions/library/importExpressions';
import { deleteExpressionPack } from '@/expressions/library/packs';
import { deleteSavedExpression } from '@/expressions/library/savedExpressions';
import { text } from '@/i18n/text';
import { plural, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { TabBar } from '@/ui/controls/TabBar';
import { FileChooser } from '@/ui/forms/FileChooser';
import { TextInput } from '@/ui/forms/TextInput';
import { CheckIcon, InfoIcon, SearchIcon, XIcon } from '@/ui/icons';
import { toast } from '@/ui/overlays/toast';
import { AddPackDialog } from './AddPackDialog';
import { CreditsDialog } from './CreditsDialog';
import { DeletePackDialog } from './DeletePackDialog';
import { EmojiPicker } from './EmojiPicker';
import { ExpressionSections } from './ExpressionSections';
import './expressionPicker.css';
import {
  readExpressionFavorites,
  readExpressionRecents,
  readExpressionTab,
  saveExpressionTab,
  toggleExpressionFavorite,
} from './expressionSettings';
import { type ExpressionTabTexts, emojiTab, expressionTabs } from './expressionTabs';
import { PackRail } from './PackRail';
import { PreviewDialog } from './PreviewDialog';
import { SENT, type SendExpression, useExpressionActions } from './useExpressionActions';
import { useExpressionItems } from './useExpressionItems';
import { useExpressionSections } from './useExpressionSections';

export interface ExpressionPickerProps {
  /** Puts an emoji into the message at the caret. */
  onEmoji: (emoji: string) => void;
  /** Sends an expression as a message; gives whether it is on its way. */
  onSend: SendExpression;
  onClose: () => void;
  /** Off while a message is edited: only plain emoji can then be inserted. */
  allowMedia?: boolean;
}

/** Emoji, stickers, GIFs and gifts: what the app brings along and what people add on this device. */
export function ExpressionPicker({
  onEmoji,
  onSend,
  onClose,
  allowMedia = true,
}: ExpressionPickerProps) {
  useLanguage();
  // With media off it opens on emoji whatever was saved. The saved tab is left as it is, since
  // only selectTab writes it.
  const [tab, setTab] = useState(() => (allowMedia ? readExpressionTab() : emojiTab));
  // Matters on the emoji tab only, where it swaps the plain emoji for the animated ones.
  const [isAnimatedStyle, setAnimatedStyle] = useState(false);
  const [search, setSearch] = useState('');
  const [recents, setRecents] = useState(readExpressionRecents);
  const [favorites, setFavorites] = useState(readExpressionFavorites);
  const [previewed, setPreviewed] = useState<ExpressionItem | null>(null);
  // Files chosen but not yet imported; they wait here for the name of their pack. Null means that
  // no import is being prepared.
  const [pending, setPending] = useState<readonly File[] | null>(null);
  // Name of the pack to be confirmed for deletion; null keeps the dialog closed.
  const [doomedPack, setDoomedPack] = useState<string | null>(null);
  const [areCreditsOpen, setCreditsOpen] = useState(false);
  const chooser = useRef<HTMLInputElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const field = useRef<HTMLInputElement>(null);
  const { builtIn, own, refresh } = useExpressionItems();
  // One busy text serves sending, adding and deleting, so any of them disables the controls of the
  // others. It is null when idle.
  const { busy, message, setMessage, run, send } = useExpressionActions(onSend);

  // It stands before the button that opens it, where the next Tab would not lead.
  useEffect(() => {
    if (document.activeElement?.matches('button:focus-visible')) field.current?.focus();
  }, []);

  // True only for the emoji that are inserted as text. It decides which list is drawn, which hint
  // is given and whether the featured section appears.
  const isPlain = tab === emojiTab && !isAnimatedStyle;
  const isBusy = busy !== null;
  // The search is deferred here so that typing does not wait for the sections. EmojiPicker gets
  // the text at once and defers it by itself.
  const sections = useExpressionSections({
    kind: tab.kind,
    search: useDeferredValue(search),
    builtIn,
    own,
    recents,
    favorites,
  });

  // A tab starts afresh: search, message and style of the last one would not fit it. The scroll
  // area is missing while plain emoji are shown, hence the optional call.
  function selectTab(next: ExpressionTabTexts) {
    setTab(next);
    // Not as soon as one is sent, which would move the others away from under the finger.
    setRecents(readExpressionRecents());
    saveExpressionTab(next);
    setSearch('');
    setMessage('');
    setAnimatedStyle(false);
    content.current?.scrollTo({ top: 0 });
  }

  // Used by tiles and preview alike. If the result is false the picker stays open, so the item can
  // be tried again. On success the order counts: flushSync takes the preview away before onClose
  // runs, where a normal update would be batched with the closing.
  async function sendExpression(item: ExpressionItem) {
    if (!allowMedia) return;
    const isKept = await send(item, () => setPreviewed(null));
    if (!isKept) return;
    // The preview gives back the focus first, which then goes on to the button that opens the picker.
    flushSync(() => setPreviewed(null));
    // It would cover the place to try again.
    onClose();
  }

  // Does nothing without files or with a blank name. An import can succeed in part: with 3 items
  // added and 2 files refused, a toast reports the 2 with the reason and the status text says that
  // 3 were added.
  function addPackFromFiles(name: string) {
    if (pending === null || name.trim() === '') return;
    run(text('Adding pack…'), async (closed) => {
      try {
        const { added, refused, reason } = await importExpressionFiles(pending, tab.kind, name);
        // Waits for the new items before the dialog closes, so the pack can be in the list by
        // then.
        await refresh();
        if (refused > 0) {
          toast.error(
            translate(
              plural(
                refused,
                '{0} file could not be imported.',
                '{0} files could not be imported.',
              ),
              [refused],
            ),
            reason,
          );
        }
        // Once the signal is aborted the dialog's state is left alone; the work itself has been
        // done by then.
        if (!closed.aborted) setPending(null);
        return translate(plural(added.length, 'Added {0} item', 'Added {0} items'), [added.length]);
      } catch {
        toast.error('Nothing could be imported');
        // With an empty message the status line falls back to the hint. The files stay pending, so
        // the dialog remains open for another try.
        return '';
      }
    });
  }

  /** Both ways of deleting: what it does, what closes afterwards, and what is said when it fails. */
  function remove(action: () => Promise<void>, close: () => void, failure: string) {
    // The order is delete, reload, close. If either of the first two throws, close is skipped and
    // the dialog stays with the failure shown as a toast.
    run(text('Deleting…'), async (closed) => {
      try {
        await action();
        await refresh();
        if (!closed.aborted) close();
        return text('Deleted');
      } catch {
        toast.error(failure);
        return '';
      }
    });
  }

  // The dialogs are children of this element in React, so their key events can bubble up to here.
  // While one is open Escape is left to it; otherwise one key press would close the picker too.
  // Stopping the event keeps it from React handlers further out.
  function onKeyDown(event: KeyboardEvent) {
    // The pack name is compared with null because an empty string would count as false.
    const hasDialog = previewed || pending || doomedPack !== null || areCreditsOpen;
    if (event.key !== 'Escape' || hasDialog) return;
    event.preventDefault();
    event.stopPropagation();
    onClose();
  }

  // Starts the way to a new pack: the chosen files become pending, AddPackDialog asks for the
  // name, and addPackFromFiles imports them.
  const chooseFiles = () => chooser.current?.click();
  // Built once and placed in one of two spots: after the plain emoji, inside the part of
  // EmojiPicker that scrolls, or alone in this component's own scroll area.
  const listed = (
    <ExpressionSections
      tab={tab}
      sections={sections}
      hasFeatured={!isPlain}
      isBusy={isBusy}
      allowMedia={allowMedia}
      onSend={sendExpression}
      onPreview={setPreviewed}
      onDeletePack={setDoomedPack}
      onAddPack={chooseFiles}
      onClearSearch={() => setSearch('')}
    />
  );
  // The last choice for the status line: a busy text comes first, then the message of the last
  // action, then this.
  const hint = isPlain ? text('Pick an emoji to add it to your message') : tab.hint;
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape works from every control in it
    <div className="expression-picker" onKeyDown={onKeyDown}>
      <div className="picker-search">
        <TextInput
          ref={field}
          aria-label={translate('Search feelings, emoji and packs')}
          placeholder={translate(tab.search)}
          enterKeyHint="search"
          autoComplete="off"
          dir="auto"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
          leftIcon={<SearchIcon />}
          rightSlot={
            search !== '' && (
              <IconButton label={translate('Clear search')} size="sm" onClick={() => setSearch('')}>
                <XIcon />
              </IconButton>
            )
          }
        />
        <IconButton label={translate('Animation credits')} onClick={() => setCreditsOpen(true)}>
          <InfoIcon />
        </IconButton>
        <IconButton label={translate('Close picker')} onClick={onClose}>
          <XIcon />
        </IconButton>
      </div>

      <div
        className="picker-panel"
        role="tabpanel"
        id="expression-panel"
        aria-label={translate(tab.label)}
      >
        {tab === emojiTab && (
          // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
          <div className="picker-styles" role="group" aria-label={translate('Emoji style')}>
            <button
              type="button"
              className="chip"
              aria-pressed={isPlain}
              onClick={() => setAnimatedStyle(false)}
            >
              {translate('Emoji')}
            </button>
            <button
              type="button"
              className="chip"
              aria-pressed={!isPlain}
              disabled={!allowMedia}
              onClick={() => setAnimatedStyle(true)}
            >
              {translate('Animated emoji')}
            </button>
          </div>
        )}
        {isPlain ? (
          <EmojiPicker query={search} maxHeight={Number.POSITIVE_INFINITY} onPick={onEmoji}>
            {listed}
          </EmojiPicker>
        ) : (
          <>
            {search.trim() === '' && (
              <PackRail
                tab={tab}
                sections={sections}
                isBusy={isBusy}
                content={content}
                onAddPack={chooseFiles}
              />
            )}
            <div ref={content} className="picker-scroll">
              {listed}
            </div>
          </>
        )}
      </div>

      <p className="picker-hint" role="status">
        {isBusy && <Spinner size={14} />}
        {message === SENT && !isBusy && <CheckIcon size={14} />}
        {translate(busy ?? (message || hint))}
      </p>
      <TabBar
        label={translate('Expression type')}
        tabs={expressionTabs}
        selected={tab}
        onSelect={selectTab}
        controls="expression-panel"
        isDisabled={(each) => !allowMedia && each !== emojiTab}
      />

      <FileChooser
        ref={chooser}
        multiple
        accept={tab.accept}
        onChoose={(_, files) => setPending(files)}
      />
      <PreviewDialog
        item={previewed}
        isBusy={isBusy}
        isFavorite={previewed !== null && favorites.includes(previewed.key)}
        onClose={() => setPreviewed(null)}
        onSend={sendExpression}
        onToggleFavorite={({ key }) => setFavorites(toggleExpressionFavorite(key))}
        onDelete={({ key }) =>
          remove(
            () => deleteSavedExpression(key),
            () => setPreviewed(null),
            text('Could not delete this expression'),
          )
        }
      />
      <AddPackDialog
        files={pending}
        isBusy={isBusy}
        onClose={() => setPending(null)}
        onAdd={addPackFromFiles}
      />
      <DeletePackDialog
        name={doomedPack}
        isBusy={isBusy}
        onClose={() => setDoomedPack(null)}
        onDelete={(name) =>
          remove(
            () => deleteExpressionPack(name, tab.kind),
            () => setDoomedPack(null),
            text('Could not delete this pack'),
          )
        }
      />
      <CreditsDialog open={areCreditsOpen} onClose={() => setCreditsOpen(false)} />
    </div>
  );
}
