/*
 * Draws one message as an article and connects it to gestures, selection, reactions and its menu.
 * MessageRow decrypts once and chooses the path: nothing for control messages, RowWithoutKey while
 * a key is awaited, otherwise ShownRow. ShownRow gets the content from useMessageParts and hands
 * it to BubbleHead and then to LocationCard or MessageContent. It shares the bubble's element with
 * useMenu, which measures it to place the menu. The selection store changes what clicks, keys and
 * gestures do.
 */
import '@/ui/controls/bubble.css';
import './files/fileBubble.css';
import './row.css';
import { useQuery } from '@tanstack/react-query';
import { memo, type RefObject, useId, useMemo, useRef, useState } from 'react';
import type { ChatMessage } from '@/contract/messages';
import { expressionLabel } from '@/expressions/bubbles/expressionLabel';
import { countJumboEmoji } from '@/expressions/bubbles/jumboEmoji';
import { formatClockTime } from '@/i18n/dates';
import { translate, useLanguage } from '@/i18n/translate';
import { textDirection } from '@/lib/texts';
import { timeOf } from '@/lib/timeOf';
import { whenIdle } from '@/lib/whenIdle';
import { describeMedia } from '@/media/payload/mediaDescriptor';
import { useMediaCaption } from '@/media/payload/useMediaCaption';
import { membersOf } from '@/messaging/api/groups';
import { rosterQuery } from '@/messaging/api/queries';
import { type DisplayResult, emptyResult } from '@/messaging/decrypt/displayResult';
import { useDecryptedMessage } from '@/messaging/decrypt/useDecryptedMessage';
import { parseLocationMessage } from '@/messaging/dialogs/locationMessage';
import { nameOfUsername } from '@/messaging/dialogs/nameOfPerson';
import { previewWords } from '@/messaging/dialogs/previewWords';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { retryOutboxItem } from '@/messaging/outbox/outbox';
import { classNames } from '@/ui/classNames';
import { Avatar } from '@/ui/controls/Avatar';
import { ErrorBoundary } from '@/ui/controls/ErrorBoundary';
import { PersonName } from '@/ui/controls/PersonName';
import { PlatformRoleBadge } from '@/ui/controls/PlatformRoleBadge';
import { displayNameOf, mediaTypeLabel } from '@/ui/format';
import { CheckIcon, ForwardIcon, ReplyIcon, ShieldOffIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { parseChatArtifact } from './chatArtifact';
import { LocationCard } from './LocationCard';
import { findLoadedMessage, useLoadedMessage } from './loadedMessage';
import { MessageContent } from './MessageContent';
import { MessageStatusTicks } from './MessageStatusTicks';
import { MessageMenu } from './menu/lazyMessageMenu';
import { type MessageReferences, messageReferences } from './messageReferences';
import type { MessageRowProps } from './messageRowProps';
import { useMessageSelectionStore } from './messageSelectionStore';
import { ReplyQuote } from './ReplyQuote';
import { joinReactions } from './reactions/joinReactions';
import { ReactionChips } from './reactions/ReactionChips';
import { HEART, type ScreenPoint, toggleReaction } from './reactions/toggleReaction';
import { plainNoteOf, stateLineOf } from './stateLines';
import { useRowGestures } from './useRowGestures';

// Nothing is noticed before the messages can be read.
const NoticedActions = lazyPart(async () => {
  // The promise hands its resolve function to whenIdle, and the import begins only once that has
  // been called.
  await new Promise<void>(whenIdle);
  return { default: (await import('./noticed/NoticedActions')).NoticedActions };
}, false);
/** Messages can be read without it. */
const nothingNoticed = () => '';

/** One message with everything that can be done to it. Events that show nothing have no row. */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  useLanguage();
  const decrypted = useDecryptedMessage(props.message);
  // Hooks have to stand above this return, as the state of the same message can change between
  // renders.
  if (decrypted.state === 'control') return null;
  // When the key arrives the component type changes, so the row mounts anew and local state such
  // as an open menu is lost. Only rows without a key ask for the roster.
  const Row = decrypted.state === 'awaiting-key' ? RowWithoutKey : ShownRow;
  return <Row {...props} decrypted={decrypted} />;
});

type ReadRowProps = MessageRowProps & { decrypted: DisplayResult };

/**
 * One object for all rows: useMessageParts has it as a dependency, and a new one on each render
 * would undo its memos.
 */
const fromBefore = emptyResult('before-joining');

/** Newcomers get the keys for what follows: what was said before somebody joined a group stays closed to them. */
function RowWithoutKey(props: ReadRowProps) {
  const { message, myId } = props;
  // A roster in the cache never goes stale by age, so a screen full of waiting rows does not fetch
  // it again and again.
  const { data: roster } = useQuery({ ...rosterQuery(message.dialogId), staleTime: Infinity });
  // Undefined while the roster is loading, and also when myId is not in it.
  const joinedAt = roster && membersOf(roster).find(({ id }) => id === myId)?.joinedAt;
  // A file would say that it waits for its key.
  const closed = useMemo(() => ({ ...message, type: 'text' as const }), [message]);
  // A message from the very moment of joining counts as one that follows and goes on waiting for
  // its key.
  if (timeOf(message.createdAt) >= timeOf(joinedAt)) return <ShownRow {...props} />;
  // Both must come after the spread, or the real type and the awaiting-key state would win.
  return <ShownRow {...props} message={closed} decrypted={fromBefore} />;
}

/** What a message says, put together from its fields and from what was sealed in it. */
function useMessageParts(message: ChatMessage, decrypted: DisplayResult) {
  const { text, state, privatePayload } = decrypted;
  // Null for a text. The memo keeps the same object between renders because the large memo below
  // depends on it.
  const media = useMemo(
    () => (message.type === 'text' ? null : describeMedia(message, decrypted)),
    [message, decrypted],
  );
  const caption = useMediaCaption(message, media);
  // The sealed payload has precedence over the description of the file; null when neither names a
  // message.
  const repliedId = privatePayload?.replyToMessageId ?? media?.replyToMessageId ?? null;
  // The quote follows what it quotes.
  const replied = useLoadedMessage(message.dialogId, repliedId);
  return useMemo(() => {
    // The quoted message comes from the hook above and is a dependency, so a change to it runs
    // this again. Any other id is looked up just once per run.
    const references = messageReferences(message, { privatePayload, repliedId }, (id) =>
      id === replied?.id ? replied : findLoadedMessage(message.dialogId, id),
    );
    const isReadable = state === 'ok' || state === 'plain';
    const isText = message.type === 'text' && !message.isDeleted;
    // An artifact has precedence over a place: the text is only parsed as a location when no
    // artifact was found.
    const artifact = isText ? parseChatArtifact(references.payload) : null;
    const location = isText && isReadable && !artifact ? parseLocationMessage(text) : null;
    // Empty for files, deleted messages and texts that cannot be read. The code below takes a
    // non-empty value as proof that there is text to show.
    const words = isText && isReadable ? text : '';
    // Large emoji need the bubble to themselves: a lone emoji sent as a reply gets jumbo 0 and is
    // drawn as ordinary text.
    const isPlain = !artifact && !location && !references.replyTo && !references.forwardedFrom;
    const jumbo = isPlain ? countJumboEmoji(words) : 0;
    const expression = expressionLabel(media?.payload?.exp);
    return { caption, references, artifact, location, words, jumbo, expression };
  }, [message, text, state, privatePayload, media, caption, repliedId, replied]);
}

/** Where the menu of a message stands while it is open: at the end of its bubble. */
function useMenu(bubble: RefObject<HTMLDivElement | null>, isSelecting: boolean) {
  const [menuAt, setMenuAt] = useState<ScreenPoint | null>(null);
  // Used as the key of MessageMenu, so each opening mounts a fresh menu even if the last one is
  // still there.
  const [openings, setOpenings] = useState(0);
  function openMenu() {
    // A long press is followed by the browser's own call for a menu.
    const isOpen = 'messageMenu' in document.documentElement.dataset;
    // Only one menu can be open in the whole document, and none opens during selection.
    if (isSelecting || isOpen || bubble.current === null) return;
    // Measured once, in viewport coordinates. A bubble with left 20, width 200 and bottom 340
    // gives x 120 and y 340.
    const { left, width, height, bottom } = bubble.current.getBoundingClientRect();
    setMenuAt({ x: left + width / 2, y: bottom, height });
    // The menu before may still be on its way out.
    setOpenings((count) => count + 1);
  }
  return { menuAt, openings, openMenu, closeMenu: () => setMenuAt(null) };
}

interface BubbleHeadProps {
  message: ChatMessage;
  isGroup: boolean;
  showSender: boolean;
  /** The name stands on the side on which they begin. */
  words: string;
  references: MessageReferences;
  /**
   * This id and plainNoteId are made by ShownRow, whose article refers to them as its description.
   */
  quoteId: string;
  /** That others can read it. */
  plainNote: string | undefined;
  plainNoteId: string;
}

/** Who has written it, whether others can read it, and what it forwards and answers. */
function BubbleHead(props: BubbleHeadProps) {
  const { message, isGroup, showSender, words, references, quoteId } = props;
  const { plainNote, plainNoteId } = props;
  const { dialogId, sender, isDeleted } = message;
  const { replyTo, forwardedFrom } = references;
  return (
    <>
      {showSender && (
        <span className="post-sender" dir={textDirection(words)}>
          <PersonName name={displayNameOf(sender)} role={sender.platformRole} />
          <PlatformRoleBadge role={sender.platformRole} size="sm" />
        </span>
      )}
      {plainNote && (
        <span id={plainNoteId} className="post-note">
          <ShieldOffIcon size={13} />
          {translate(plainNote)}
        </span>
      )}
      {forwardedFrom && !isDeleted && (
        <span className="post-note">
          <ForwardIcon size={13} />
          {translate('Forwarded from')}{' '}
          <bdi>
            {forwardedFrom.senderUsername
              ? nameOfUsername(forwardedFrom.senderUsername, dialogId)
              : translate('someone')}
          </bdi>
        </span>
      )}
      {replyTo && !isDeleted && (
        <ReplyQuote id={quoteId} dialogId={dialogId} replyTo={replyTo} direct={!isGroup} />
      )}
    </>
  );
}

/**
 * The decrypted result is taken out of the props because the rest is passed on whole to
 * MessageMenu.
 */
function ShownRow({ decrypted, ...props }: ReadRowProps) {
  const { message, isOwn, myId, isGroup, showAvatar, showName, animateEntrance = false } = props;
  const { id, dialogId, sender, isDeleted, editedAt } = message;
  const parts = useMessageParts(message, decrypted);
  const { caption, references, artifact, location, words, jumbo } = parts;
  // Only polls and boards lose the bubble's ground. A together card keeps it, and so does a
  // message whose words are empty.
  const isCard =
    words !== '' && (artifact?.kind === 'chat_poll' || artifact?.kind === 'chat_board');
  // Chips, menu and toggling all work from this joined set; message.reactions alone would lack the
  // private ones.
  const reactions = joinReactions(message.reactions, props.privateReactions);
  // A message with an id of 0 or below cannot be selected, answered or given a heart by double
  // tap.
  const isStored = id > 0;
  const bubble = useRef<HTMLDivElement>(null);
  const isSelecting = useMessageSelectionStore(({ active }) => active);
  // Both selectors return a boolean, so choosing another message does not redraw this row.
  const isSelected = useMessageSelectionStore(({ active, ids }) => active && ids.includes(id));
  const { menuAt, openings, openMenu, closeMenu } = useMenu(bubble, isSelecting);
  // Taken once when the row mounts; ReactionChips gets the same moment on every redraw.
  const [drawnAt] = useState(() => performance.now());

  const react = (emoji: string, point?: ScreenPoint) =>
    toggleReaction(message, myId, reactions, emoji, point);
  const select = () => {
    if (isStored) useMessageSelectionStore.getState().toggle(id);
  };
  // Governs the swipe to reply and the heart by double tap or double click. The swipe also needs a
  // chat that is not read-only.
  const canAnswer = isStored && !isDeleted;
  // Gestures rest during selection, when a tap means choosing. An undefined callback leaves this
  // message without that gesture.
  const { isSwiping, handlers } = useRowGestures({
    enabled: !isSelecting,
    onSwipe:
      canAnswer && !props.isReadOnly
        ? () => useChatUiStore.getState().setReplyTarget(message)
        : undefined,
    onLongPress: openMenu,
    onDoubleTap: canAnswer ? (point) => react(HEART, point) : undefined,
  });

  const name = displayNameOf(sender);
  const isIncomingToGroup = isGroup && !isOwn;
  const time = formatClockTime(message.createdAt);
  // Whoever walks from message to message hears with each what others see around it.
  const rowId = useId();
  // The names must match the ids given to the parts below. A part that is not drawn leaves an id
  // that points to nothing, which aria-describedby tolerates.
  const around = ['plain', 'quote', 'edited', 'tick', 'reactions'].map(
    (part) => `${rowId}-${part}`,
  );
  // Built here and passed down, so that running text can place the time on its last line while a
  // location gets it after the card.
  const end = (
    <span className="bubble-meta" data-message-time="">
      {editedAt && !isDeleted && !location && (
        <span id={`${rowId}-edited`}>{translate('edited')}</span>
      )}
      {time}
      {isOwn && <MessageStatusTicks id={`${rowId}-tick`} message={message} />}
    </span>
  );
  // The same call that MessageContent makes, so the label speaks the line that is shown there.
  const [, instead] = stateLineOf(message, decrypted.state) ?? [];
  const kind = mediaTypeLabel(message.type) || 'Decrypting';
  // The text of a location is data for the card, so the label takes its preview instead.
  const written = location ? previewWords(words) : words;
  // The first that is not empty wins: a photo with the caption Beach is read as Beach, and one
  // with neither caption nor expression by its kind.
  const said =
    translate(instead ?? '') || written || caption || parts.expression || translate(kind);

  // The tabIndex of -1 lets scripts focus the row while Tab passes it by. Each data attribute
  // becomes undefined rather than false, which removes it, so styles can test for its presence.
  return (
    <article
      tabIndex={-1}
      data-message-row=""
      aria-label={[isOwn ? translate('You') : name, said, time].join(', ')}
      aria-describedby={around.join(' ')}
      className={classNames(
        'post',
        isOwn && 'post-own',
        isIncomingToGroup && 'post-group',
        showName && 'post-first',
        animateEntrance && 'appear',
      )}
      data-swiping={isSwiping || undefined}
      data-selected={isSelected || undefined}
      data-menu-open={menuAt !== null || undefined}
      onClickCapture={
        isSelecting
          ? (event) => {
              // This runs in the capture phase, before links, files and buttons inside the row get
              // the click. The check button therefore needs no handler of its own: its clicks are
              // counted here, once.
              event.preventDefault();
              event.stopPropagation();
              select();
            }
          : undefined
      }
      onDoubleClick={canAnswer && !isSelecting ? () => react(HEART) : undefined}
      onKeyDown={(event) => {
        // Keys pressed in a link or button inside the row belong to that control.
        if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) {
          return;
        }
        // Keeps the space bar from scrolling the list.
        event.preventDefault();
        if (isSelecting) select();
        else openMenu();
      }}
      onContextMenu={(event) => {
        // The browser's menu is suppressed during selection too, when openMenu returns without
        // opening anything.
        event.preventDefault();
        openMenu();
      }}
    >
      {isIncomingToGroup && showAvatar && (
        <Avatar
          src={sender.avatarUrl}
          name={name}
          size={32}
          className="post-avatar"
          isNamedBeside
        />
      )}
      {isSelecting && isStored && (
        <button
          type="button"
          className="post-check"
          aria-pressed={isSelected}
          aria-label={isSelected ? translate('Deselect message') : translate('Select message')}
        >
          {isSelected && <CheckIcon size={16} strokeWidth={3} />}
        </button>
      )}
      <div className="post-main" {...handlers}>
        <div
          ref={bubble}
          data-message-surface=""
          className={classNames(
            'bubble',
            isOwn ? 'bubble-out' : 'bubble-in',
            !showName && 'bubble-continues',
            location && 'bubble-place',
            (jumbo > 0 || isCard) && 'bubble-bare',
            isCard && 'bubble-card',
          )}
        >
          <BubbleHead
            message={message}
            isGroup={isGroup}
            showSender={isIncomingToGroup && showName}
            words={artifact ? '' : words || caption}
            references={references}
            quoteId={`${rowId}-quote`}
            plainNote={plainNoteOf(message, decrypted.state, props.isPrivate)}
            plainNoteId={`${rowId}-plain`}
          />
          {location ? (
            <>
              <LocationCard loc={location} isOwn={isOwn} />
              {end}
            </>
          ) : (
            <MessageContent
              message={message}
              text={words}
              state={decrypted.state}
              isOwn={isOwn}
              artifact={artifact}
              caption={caption}
              jumbo={jumbo}
              end={end}
            />
          )}
        </div>
        {!isSelecting && (
          <button
            type="button"
            className="post-more"
            aria-label={translate('Message actions')}
            aria-haspopup="dialog"
            onClick={openMenu}
          />
        )}
      </div>
      {isSwiping && <ReplyIcon className="post-swipe" size={20} />}
      {isOwn && message.type === 'text' && message._status === 'failed' && message._tempId && (
        <button
          type="button"
          className="post-retry"
          onClick={() => void retryOutboxItem(message._tempId ?? '')}
        >
          {translate('Not delivered — tap to retry')}
        </button>
      )}
      {!isDeleted && Object.keys(reactions).length > 0 && (
        <div id={`${rowId}-reactions`} className="post-under">
          <ReactionChips reactions={reactions} myId={myId} drawnAt={drawnAt} onToggle={react} />
        </div>
      )}
      {words !== '' && !artifact && !location && (
        <ErrorBoundary fallback={nothingNoticed}>
          <NoticedActions
            dialogId={dialogId}
            messageId={id}
            text={words}
            sender={name}
            createdAt={message.createdAt}
            onSharedMemory={props.onSharedMemory}
          />
        </ErrorBoundary>
      )}
      {menuAt && (
        <MessageMenu
          key={openings}
          {...props}
          at={menuAt}
          words={words}
          hasArtifact={artifact !== null}
          reactions={reactions}
          onReact={react}
          onClosed={closeMenu}
        />
      )}
    </article>
  );
}
