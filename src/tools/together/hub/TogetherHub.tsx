/*
 * Shows the hub as a modal whose content follows from place and the type of conversation: a
 * creation form, one item or the collection of a kind, with tabs to change the kind. Moving about
 * goes out through onNavigate and comes back as a new place, which gives the inner page a new key
 * and so fresh state. Within a page, creating, sharing and cancelling go through one runner from
 * useTogetherAction, so they share its busy flag and its failure message.
 */
import './together.css';
import { useRef, useState } from 'react';
import type { TogetherKind } from '@/contract/together';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useAuthStore } from '@/session/authStore';
import { BlindAgreementForm } from '@/tools/together/agreements/BlindAgreementForm';
import { ConditionalMessageForm } from '@/tools/together/conditional/ConditionalMessageForm';
import { type MemorySeed, SharedMemoryForm } from '@/tools/together/memories/SharedMemoryForm';
import { togetherKinds } from '@/tools/together/togetherKinds';
import type { TogetherPlace } from '@/tools/together/togetherPlace';
import { Button } from '@/ui/controls/Button';
import { EmptyState } from '@/ui/controls/EmptyState';
import { TabBar } from '@/ui/controls/TabBar';
import { BackIcon, PeopleIcon } from '@/ui/icons';
import { LeaveQuestion } from '@/ui/overlays/LeaveQuestion';
import { Modal } from '@/ui/overlays/Modal';
import { TogetherCollection } from './TogetherCollection';
import { TogetherDetail } from './TogetherDetail';
import { useCreation } from './useCreation';
import { useTogetherAction } from './useTogetherAction';

const BODY_ID = 'together-body';
const tabs = togetherKinds.map((kind) => ({ ...kind, id: kind.kind, label: kind.title }));

/**
 * A memory is missing here because its form takes a seed as well and is chosen separately in body.
 */
const creationForms = {
  agreement: BlindAgreementForm,
  conditional: ConditionalMessageForm,
};

interface TogetherHubProps {
  /** Null while it is closed. */
  place: TogetherPlace | null;
  conversation: SendTarget;
  /** The message that a new memory begins with. */
  seed: MemorySeed | null;
  onNavigate: (place: TogetherPlace) => void;
  onClose: () => void;
  /** Sends the card of an item into the chat; true once it waits to be sent. */
  onPost: (kind: TogetherKind, itemId: string) => Promise<boolean>;
  /** Brings a message of the conversation into view. */
  onShowMessage: (messageId: number) => void;
}

/** What the people of a conversation keep, decide and promise together. */
export function TogetherHub(props: TogetherHubProps) {
  const { place, conversation, onClose } = props;
  useLanguage();
  // With nobody signed in the id is 0, which keeps the modal closed even when there is a place.
  const userId = useAuthStore(({ user }) => user?.id ?? 0);
  // Stays undefined while place is null, so the title falls back to an empty text and no content
  // is rendered.
  const kind = tabs.find((tab) => tab.kind === place?.kind);
  return (
    <Modal
      open={place !== null && userId !== 0}
      onClose={onClose}
      size="lg"
      title={translate(kind?.title ?? '')}
      initialFocus={place?.creating ? 'input' : 'panel'}
      className="together"
    >
      {place && kind && (
        <div className="together-page">
          {!place.creating && !place.itemId && (
            <p className="text-muted">{translate(kind.detail)}</p>
          )}
          <TabBar
            label={translate('Together in this chat')}
            tabs={tabs}
            selected={kind}
            onSelect={(tab) => props.onNavigate({ kind: tab.kind })}
            controls={BODY_ID}
          />
          <TogetherPage
            key={JSON.stringify([userId, conversation.dialogId, { ...place, unshared: false }])}
            {...props}
            userId={userId}
            place={place}
            kind={kind}
          />
        </div>
      )}
    </Modal>
  );
}

interface TogetherPageProps extends TogetherHubProps {
  userId: number;
  place: TogetherPlace;
  kind: (typeof tabs)[number];
}

const notShared = text(
  'Saved in this chat’s header. The chat card could not be sent; you can share it again below.',
);

/** One place in the hub. What was typed or told there goes with it. */
function TogetherPage(props: TogetherPageProps) {
  // The key given by the hub holds user, conversation and place, so a change of one of them mounts
  // this page anew. unshared is held at false in it: losing that flag alone must not remount the
  // page and wipe its notice.
  const { userId, place, kind, conversation, onNavigate, onClose, onPost, onShowMessage } = props;
  const { dialogId, dialogType } = conversation;
  const { itemId, creating = false, unshared = false } = place;
  const { run: runAction, isBusy, hasFailed } = useTogetherAction(userId, dialogId);
  const create = useCreation({ userId, conversation, onPost, onNavigate });
  // Read once at mounting: an item created while its card failed to post arrives with unshared
  // set, and the notice then lives on here until an action clears it.
  const [notice, setNotice] = useState(() => (unshared ? translate(notShared) : ''));
  function run(action: () => Promise<unknown>) {
    // What was told of the one before may no longer hold.
    setNotice('');
    // Clearing comes before the action, so what the action itself tells through notify stays.
    return runAction(action);
  }
  const isForTwo = kind.kind !== 'agreement';
  const hasTyped = useRef(false);

  function body() {
    // Checked before creating and itemId, so a place that names a form or an item for two people
    // shows neither in a group.
    if (isForTwo && dialogType !== 'direct') {
      return (
        <EmptyState
          icon={<PeopleIcon />}
          title={translate('Made for two people')}
          description={translate(
            'Shared memories and conditional messages belong in a one-to-one chat. Blind agreement works here with the whole group.',
          )}
        />
      );
    }
    if (creating) {
      const form = {
        userId,
        conversation,
        isBusy,
        // create rejects when something fails, and run turns that into the alert. On success it
        // navigates while run is still going, so isBusy is true and the leave question lets the
        // typed text go.
        onCreate: (item: Parameters<typeof create>[0]) => void run(() => create(item)),
      };
      if (kind.kind === 'memory') return <SharedMemoryForm {...form} seed={props.seed} />;
      // With memory returned above, only the two kinds that creationForms holds are left for this
      // lookup.
      const Form = creationForms[kind.kind];
      return <Form {...form} />;
    }
    if (itemId) {
      return (
        <TogetherDetail
          itemId={itemId}
          userId={userId}
          dialogId={dialogId}
          isBusy={isBusy}
          run={run}
          notify={setNotice}
          onPost={onPost}
          onShowMessage={(messageId) => {
            // The modal goes first, as the message is in the conversation that it covers.
            onClose();
            onShowMessage(messageId);
          }}
        />
      );
    }
    return (
      <TogetherCollection
        userId={userId}
        dialogId={dialogId}
        kind={kind}
        onOpen={(id) => onNavigate({ kind: kind.kind, itemId: id })}
        onCreate={() => onNavigate({ kind: kind.kind, creating: true })}
      />
    );
  }

  return (
    <div
      id={BODY_ID}
      role="tabpanel"
      className="together-body"
      onInput={() => {
        // Input events bubble up from the fields, so one handler serves every form. A ref is
        // enough, since hasUnsaved reads it when asked; it stays true even if the text is erased
        // again.
        hasTyped.current = true;
      }}
    >
      {creating && (
        <LeaveQuestion
          // Once it is being sent, the way leads on to it.
          hasUnsaved={() => hasTyped.current && !isBusy}
          description={translate('What you have written here has not been sent.')}
        />
      )}
      {hasFailed && (
        <p role="alert" className="together-told together-error">
          {translate(
            'This action could not be completed. Check the chat permissions, condition and connection, then try again.',
          )}
        </p>
      )}
      {notice && (
        <p role="status" className="together-told">
          {notice}
        </p>
      )}
      {(creating || itemId) && (
        <Button
          variant="ghost"
          size="sm"
          className="together-back"
          // What was pressed to come here is gone.
          autoFocus={!creating}
          leftIcon={<BackIcon />}
          onClick={() => onNavigate({ kind: kind.kind })}
        >
          {translate('Back to this chat’s collection')}
        </Button>
      )}
      {body()}
    </div>
  );
}
