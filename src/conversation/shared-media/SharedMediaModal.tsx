/*
 * Shows the recent attachments of a conversation in a modal, divided into tabs, and leads from a
 * tile to its message. `SharedMediaModal` enables the query only while open and picks between
 * list, empty notice, spinner and error. `MediaList` filters the items it was given, so changing
 * tabs starts no new reading of the list. A jump travels up from the tile through `onJump` to
 * `jump`, which closes the modal before the conversation moves.
 */
import './sharedMedia.css';
import { useQuery } from '@tanstack/react-query';
import { useId, useState } from 'react';
import { readFailure } from '@/api/readFailure';
import type { DialogMediaItem, MessageType } from '@/contract/messages';
import { jumpToMessage } from '@/conversation/list/jumpToMessage';
import { text } from '@/i18n/text';
import { formatNumber, plural, translate, useLanguage } from '@/i18n/translate';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { Spinner } from '@/ui/controls/Spinner';
import { type Tab, TabBar } from '@/ui/controls/TabBar';
import { ImageIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { toast } from '@/ui/overlays/toast';
import { sharedMediaQuery } from './mediaItems';
import { SharedMediaTile } from './SharedMediaTile';

interface MediaTab extends Tab {
  /** Absent where all are shown. */
  types?: readonly MessageType[];
}

/**
 * Named apart from the list because it is also the tab selected at the start.
 */
const allTab: MediaTab = { id: 'all', label: text('All') };
const tabs: readonly MediaTab[] = [
  allTab,
  { id: 'image', label: text('Photos'), types: ['image'] },
  { id: 'video', label: text('Videos'), types: ['video'] },
  { id: 'audio', label: text('Audio'), types: ['audio', 'voice'] },
  { id: 'file', label: text('Files'), types: ['file'] },
];

/** The dialog closes first. */
const JUMP_MS = 80;

interface MediaListProps {
  items: readonly DialogMediaItem[];
  isDirect: boolean;
  onJump: (messageId: number) => void;
}

function MediaList({ items, isDirect, onJump }: MediaListProps) {
  // Ties the tab bar to the panel it controls, with an id that stays unique if the list is
  // rendered more than once.
  const panelId = useId();
  const [tab, setTab] = useState(allTab);
  // Without `types` the chain gives undefined and `?? true` keeps the item, so All shows
  // everything. A `voice` item passes under Audio; a type that no tab names, such as
  // `video_message`, is seen only under All.
  const shown = items.filter(({ type }) => tab.types?.includes(type) ?? true);
  return (
    <div className="shared-media">
      <p className="flex items-baseline justify-between gap-2">
        <b className="font-semibold">{translate('Recent attachments')}</b>
        <span className="text-muted text-sm">
          {translate(plural(items.length, '{0} item', '{0} items'), [formatNumber(items.length)])}
        </span>
      </p>
      <TabBar
        label={translate('Media type')}
        tabs={tabs}
        selected={tab}
        onSelect={setTab}
        controls={panelId}
      />
      <div id={panelId} role="tabpanel" aria-label={translate(tab.label)}>
        {shown.length === 0 && (
          <p className="py-10 text-center text-muted">
            {translate('Nothing in this category yet.')}
          </p>
        )}
        <ul className="shared-grid">
          {shown.map((item) => (
            <li key={item.id}>
              <SharedMediaTile item={item} isDirect={isDirect} onJump={onJump} />
            </li>
          ))}
        </ul>
      </div>
    </div>
  );
}

interface SharedMediaModalProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  isDirect: boolean;
}

/** Every attachment of a conversation that was sent lately. */
export function SharedMediaModal({ open, onClose, dialogId, isDirect }: SharedMediaModalProps) {
  useLanguage();
  const reading = useQuery({ ...sharedMediaQuery(dialogId), enabled: open });
  const { data, isFetching, refetch } = reading;
  const error = readFailure(reading);

  function jump(messageId: number) {
    onClose();
    setTimeout(async () => {
      // The modal is already gone by now, so without the toast a failed jump would look as if the
      // click had done nothing but close it.
      if (await jumpToMessage(messageId, dialogId)) return;
      toast.info('Message is unavailable', 'It may have been removed.');
    }, JUMP_MS);
  }

  function content() {
    // Data is looked at before the error: when a later reading fails, a list already held stays on
    // screen. An empty array falls through to the notice below.
    if (data && data.length > 0) {
      return <MediaList items={data} isDirect={isDirect} onJump={jump} />;
    }
    if (data) {
      return (
        <EmptyState
          icon={<ImageIcon />}
          title={translate('No media yet')}
          description={translate('Photos, videos and files you share will appear here.')}
        />
      );
    }
    // Reached only without data. With `isFetching` the spinner also replaces the button during
    // another try, even if an error is still reported.
    if (error === null || isFetching) return <Spinner className="mx-auto my-16" size={28} />;
    return (
      <EmptyState
        title={translate('Could not load the media')}
        action={<Button onClick={() => refetch()}>{translate('Try again')}</Button>}
      />
    );
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      title={translate('Shared media')}
      description={translate('Everything shared in this conversation, in one place.')}
      initialFocus="panel"
    >
      {content()}
    </Modal>
  );
}
