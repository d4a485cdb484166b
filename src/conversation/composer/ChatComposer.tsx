import './composer.css';
import {
  type ChangeEvent,
  type KeyboardEvent,
  Suspense,
  useCallback,
  useEffect,
  useRef,
  useState,
} from 'react';
import { getSocket } from '@/api/socket';
import { useEasyModeStore } from '@/appearance/easyModeStore';
import type { TogetherKind } from '@/contract/together';
import { translate, useLanguage } from '@/i18n/translate';
import { useChatUiStore } from '@/messaging/drafts/chatUiStore';
import { unsavedWords } from '@/messaging/drafts/unsavedEdits';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { shortcutKey } from '@/page/shortcutKey';
import { useBackHandler } from '@/page/useBackHandler';
import { isTextEntryElement } from '@/page/viewport';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { currentUserId } from '@/session/authStore';
import { type MarkdownMarker, toggleMarkdownStyle } from '@/tools/markdown/markdownStyles';
import { IconButton } from '@/ui/controls/IconButton';
import { writingDirection } from '@/ui/forms/writingDirection';
import { AiIcon, AttachIcon, EmojiIcon, XIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { toast } from '@/ui/overlays/toast';
import { ComposerNotices } from './ComposerNotices';
import { FieldMirror, growsByItself } from './FieldMirror';
import { FormatBar } from './FormatBar';
import { lastEditableMessage } from './lastEditableMessage';
import { MentionList, mentionListProps } from './MentionList';
import { SendButton } from './SendButton';
import { ShareMenu } from './ShareMenu';
import { EditBar, ReplyBar } from './TargetBar';
import { ToolButton } from './ToolButton';
import { useGhostText } from './useGhostText';
import { useMentions } from './useMentions';
import { cancelEdit, composerMaxLength, useFieldState, useMessageField } from './useMessageField';
import { usePollsAndBoards } from './usePollsAndBoards';
import { useSending } from './useSending';
import { useTools } from './useTools';
import { useUnsavedEdit } from './useUnsavedEdit';
import { useUnsentArticle } from './useUnsentArticle';
import { useWaitingFiles } from './useWaitingFiles';
import { WithText } from './WithText';

const ExpressionPicker = lazyPart(() =>
  import('@/expressions/picker/ExpressionPicker').then((module) => ({
    default: module.ExpressionPicker,
  })),
);
const ArticleComposerModal = lazyPart(() =>
  import('@/tools/articles/ArticleComposerModal').then((module) => ({
    default: module.ArticleComposerModal,
  })),
);

const AiWritingPanel = lazyPart(() =>
  import('@/ai/writing-aids/AiWritingPanel').then((module) => ({
    default: module.AiWritingPanel,
  })),
);

const PICKER_BACK_PRIORITY = 70;
const TARGET_BACK_PRIORITY = 60;

/** What loads when it is first opened, and keeps what it holds while it is closed. */
type Tool = 'none' | 'open' | 'closed';

export interface ChatComposerProps extends SendTarget {
  savedMessages?: boolean;
  /** Whether the automatic answer of AI may run here. */
  allowAiAutoAnswer?: boolean;
  /** Opens the form for something new of this kind. */
  onTogether?: ((kind: TogetherKind) => void) | undefined;
  /** Takes a question to the advisor, in Saved Messages. */
  onAdvisorPrompt?: ((question: string) => void) | undefined;
  /** Opens the assistant of the conversation, with a question or an empty text. */
  onConversationPrompt?: ((question: string) => void) | undefined;
}

/** Letters that fit in some two lines between the tools of a phone. */
const BESIDE_TOOLS = 32;

const hasSelection = ({ selectionStart, selectionEnd }: HTMLTextAreaElement) =>
  selectionStart < selectionEnd;

const keepFocus = (event: { preventDefault: () => void }) => event.preventDefault();

/** The field for writing, and all that can be added to a conversation. It starts afresh in each one. */
export function ChatComposer(props: ChatComposerProps) {
  return <Composer key={props.dialogId} {...props} />;
}

function Composer(props: ChatComposerProps) {
  const { dialogId, dialogType, onTogether, onConversationPrompt } = props;
  useLanguage();
  const isSimple = useEasyModeStore(({ enabled }) => enabled);
  const enterSends = useChatPrefsStore((state) => state.enterSends);
  const isAiOn = useAiSettingsStore(({ enabled }) => enabled);
  const reply = useChatUiStore(({ replyTarget }) =>
    replyTarget?.dialogId === dialogId ? replyTarget : null,
  );
  const [isFocused, setFocused] = useState(false);
  const [isPicking, setPicking] = useState(false);
  const picker = useRef<HTMLDivElement>(null);
  const emojiButton = useRef<HTMLButtonElement>(null);
  const [sharing, setSharing] = useState<Tool>('none');
  const [article, setArticle] = useState<Tool>('none');
  const [writing, setWriting] = useState<Tool>('none');

  const field = useMessageField(dialogId);
  const { edited } = field;
  const isBlank = useFieldState(field, ({ text }) => text.trim() === '');
  const isLong = useFieldState(field, ({ text }) => text.length > BESIDE_TOOLS);
  const direction = useFieldState(field, ({ text }) => writingDirection(text));
  const endsWithLine = useFieldState(field, ({ text }) => text.endsWith('\n'));
  const selected = useFieldState(field, ({ text, selection }) =>
    text.slice(selection.start, selection.end),
  );
  /** Since the conversation was opened, or a message to answer or edit was chosen. */
  const hasTyped = useRef(false);
  useUnsavedEdit(dialogId, edited, () => hasTyped.current);
  const sending = useSending(props, field);
  const { sendComposerMessage, sendText, thinking, failure } = sending;
  const { completion, askForCompletion } = useGhostText(props, field, sending);
  const { sendExpressionMedia, sendLocation } = useTools(props, sendText);
  const waitingFiles = useWaitingFiles(props);
  const pollsAndBoards = usePollsAndBoards(props, sendText);
  const unsentArticle = useUnsentArticle(dialogId, sendText);
  const mentions = useMentions(dialogId, field, dialogType === 'group' && isFocused && !thinking);
  useBackHandler(isPicking, closePicker, PICKER_BACK_PRIORITY);
  const { clearComposerTargets, setEditTarget } = useChatUiStore.getState();
  const target = edited ?? reply;
  const cancelTarget = () => (edited ? cancelEdit(edited) : clearComposerTargets());
  useBackHandler(target !== null, cancelTarget, TARGET_BACK_PRIORITY);

  // With a real keyboard one writes at once; on a touch screen this would open the keyboard.
  useEffect(() => {
    // The search that led here may still be on its way out.
    const dialog = document.querySelector('[role="dialog"]:not([data-closing] *)');
    if (dialog !== null || !matchMedia('(pointer: fine)').matches) return;
    if (!isTextEntryElement(document.activeElement)) {
      field.ref.current?.focus({ preventScroll: true });
    }
  }, [field.ref]);

  const targetId = target?.id;
  useEffect(() => {
    if (targetId === undefined) return;
    hasTyped.current = false;
    // Nobody has chosen it just now: on a touch screen this would open the keyboard.
    const { editTarget } = useChatUiStore.getState();
    const goesOn = editTarget !== null && unsavedWords(editTarget) !== undefined;
    if (goesOn && !matchMedia('(pointer: fine)').matches) return;
    // After the menu in which it was chosen has given the focus back.
    const frame = requestAnimationFrame(() => field.ref.current?.focus({ preventScroll: true }));
    return () => cancelAnimationFrame(frame);
  }, [targetId, field.ref]);

  function closePicker() {
    if (picker.current?.contains(document.activeElement)) emojiButton.current?.focus();
    setPicking(false);
  }
  const openShareMenu = useCallback(() => {
    setPicking(false);
    setSharing('open');
  }, []);
  const openAi = useCallback(() => {
    setPicking(false);
    setWriting('open');
  }, []);
  const togglePicker = useCallback(() => {
    // Puts the on-screen keyboard away.
    field.ref.current?.blur();
    setPicking((isOpen) => !isOpen);
  }, [field.ref]);

  function onChange(event: ChangeEvent<HTMLTextAreaElement>) {
    if (!field.read(event)) return;
    hasTyped.current = true;
    mentions.reopen();
    sending.noteTyping();
    if (field.isWriting() || edited || !useChatPrefsStore.getState().shareTyping) return;
    // Without a connection, volatile events are dropped; others would all leave when it is back.
    getSocket().volatile.emit('typing', { dialogId, isTyping: true });
  }

  function applyAiText(proposed: string) {
    field.write(proposed.slice(0, composerMaxLength));
    mentions.reopen();
  }

  function acceptGhost() {
    const joined = completion.accept();
    if (joined !== null) applyAiText(joined);
  }

  function applyStyle(marker: MarkdownMarker) {
    const { text, selection } = field.now();
    const styled = toggleMarkdownStyle(text, selection, marker);
    if (field.write(styled.text, styled.selection)) return;
    toast.error('Message is too long to add formatting');
  }

  function insertEmoji(emoji: string) {
    const before = document.activeElement;
    const { text, selection } = field.now();
    const caret = selection.start + emoji.length;
    const next = text.slice(0, selection.start) + emoji + text.slice(selection.end);
    field.write(next, { start: caret, end: caret });
    // Who chooses by keyboard goes on choosing.
    if (before instanceof HTMLElement && before.matches(':focus-visible')) before.focus();
  }

  function editLastMessage(): boolean {
    const message = lastEditableMessage(dialogId, currentUserId() ?? 0);
    if (message) setEditTarget(message);
    return message !== undefined;
  }

  function onKeyDown(event: KeyboardEvent<HTMLTextAreaElement>) {
    const { key, code, shiftKey } = event;
    const isEmpty = event.currentTarget.value === '';
    const isCommand = event.ctrlKey || event.metaKey;
    if (isCommand && code === 'Space') event.preventDefault();
    if (['ArrowLeft', 'ArrowRight', 'Home', 'End'].includes(key)) mentions.reopen();
    if (mentions.isOpen && mentions.takeKey(event)) return;

    const style = { b: '**', i: '*' }[shortcutKey(event)] as MarkdownMarker | undefined;
    if (isCommand && style && hasSelection(event.currentTarget)) {
      event.preventDefault();
      applyStyle(style);
    } else if (key === 'Tab' && !shiftKey && completion.ghost !== null) {
      event.preventDefault();
      acceptGhost();
    } else if (isCommand && code === 'Space') {
      askForCompletion();
    } else if (key === 'Enter' && (enterSends ? !shiftKey : isCommand)) {
      event.preventDefault();
      void sendComposerMessage();
    } else if (key === 'ArrowUp' && isEmpty && target === null && editLastMessage()) {
      event.preventDefault();
    }
  }

  const label = edited ? translate('Edit message') : translate('Message');
  const placeholder =
    (thinking && translate('Osmire AI is thinking…')) ||
    (edited && translate('Edit your message…')) ||
    (isSimple && translate('Write a message…')) ||
    label;

  return (
    <div className="writing">
      <ComposerNotices
        failure={failure}
        onDismissFailure={sending.dismissFailure}
        isThinking={thinking}
        completion={completion}
        onAccept={acceptGhost}
      />
      {isPicking && (
        <div ref={picker} className="writing-picker">
          <Suspense
            fallback={
              <div className="composer-panel picker-opening">
                <p role="status" className="sr-only">
                  {translate('Opening emoji…')}
                </p>
              </div>
            }
          >
            <ExpressionPicker
              key={edited?.id ?? 0}
              allowMedia={edited === null}
              onEmoji={insertEmoji}
              onSend={sendExpressionMedia}
              onClose={closePicker}
            />
          </Suspense>
        </div>
      )}
      <div className="writing-line">
        {mentions.isOpen && <MentionList mentions={mentions} />}
        <div className="composer composer-stack">
          {(target || selected) && (
            <div className="composer-above">
              {edited ? <EditBar /> : reply && <ReplyBar message={reply} />}
              {selected && <FormatBar selected={selected} onStyle={applyStyle} />}
              {target && (
                <IconButton
                  label={translate('Cancel')}
                  onMouseDown={keepFocus}
                  onClick={({ currentTarget }) => {
                    const isByKey = currentTarget.matches(':focus-visible');
                    cancelTarget();
                    if (isByKey) field.ref.current?.focus();
                  }}
                >
                  <XIcon />
                </IconButton>
              )}
            </div>
          )}
          <div className="composer-row" data-long={isLong || undefined}>
            <ToolButton icon={AttachIcon} label={translate('Attach')} onPress={openShareMenu} />
            <div className="composer-field">
              <textarea
                {...mentionListProps(mentions)}
                ref={field.ref}
                rows={1}
                dir={direction}
                maxLength={composerMaxLength}
                // The picker takes the place of the on-screen keyboard.
                inputMode={isPicking ? 'none' : undefined}
                enterKeyHint={enterSends ? 'send' : 'enter'}
                aria-label={label}
                // Behind a text nobody sees it, but each key would look up its style.
                placeholder={isBlank ? placeholder : undefined}
                disabled={thinking}
                onChange={onChange}
                onFocus={() => setFocused(true)}
                onBlur={() => setFocused(false)}
                onKeyDown={onKeyDown}
                onPaste={waitingFiles.onPaste}
                onPointerDown={() => {
                  mentions.reopen();
                  setPicking(false);
                }}
              />
              {/* Whoever expected Enter to send looks at the empty line that they have got instead. */}
              {!enterSends && endsWithLine && (
                <small className="composer-key">{translate('Ctrl+Enter sends')}</small>
              )}
              {(completion.ghost !== null || !growsByItself) && (
                <WithText field={field}>
                  {(text) => <FieldMirror text={text} ghost={completion.ghost} />}
                </WithText>
              )}
            </div>
            {!edited && (isAiOn || onConversationPrompt) && (
              <ToolButton
                icon={AiIcon}
                label={translate('Osmire AI')}
                name={isSimple ? translate('AI') : ''}
                isPending={completion.pending}
                keepsFocus
                onPress={openAi}
              />
            )}
            <ToolButton
              ref={emojiButton}
              icon={EmojiIcon}
              label={translate('Emoji, stickers, GIFs and gifts')}
              isOpen={isPicking}
              onPress={togglePicker}
            />
          </div>
        </div>
        <SendButton
          target={props}
          isEmpty={isBlank && !edited}
          isEditing={edited !== null}
          isSending={thinking || sending.isSaving}
          onSend={sendComposerMessage}
        />
      </div>
      {waitingFiles.preview}
      {sharing !== 'none' && (
        <ShareMenu
          open={sharing === 'open'}
          onClose={() => setSharing('closed')}
          onGallery={waitingFiles.chooseMedia}
          onCamera={waitingFiles.openCamera}
          onFile={waitingFiles.chooseFiles}
          onMusic={waitingFiles.chooseMusic}
          {...pollsAndBoards.entries}
          onArticle={() => setArticle('open')}
          onLocation={() => sendLocation(false)}
          onLiveLocation={() => sendLocation(true)}
          onTogether={onTogether}
        />
      )}
      {pollsAndBoards.sheets}
      {writing !== 'none' && (
        <Suspense>
          <WithText field={field}>
            {(text) => (
              <AiWritingPanel
                open={writing === 'open'}
                onClose={() => setWriting('closed')}
                dialogId={dialogId}
                dialogType={dialogType}
                draft={text}
                onUse={applyAiText}
                onAskConversation={onConversationPrompt && (() => onConversationPrompt(''))}
                showWriting={isAiOn}
              />
            )}
          </WithText>
        </Suspense>
      )}
      {article !== 'none' && (
        <Suspense>
          <ArticleComposerModal
            open={article === 'open'}
            onClose={() => setArticle('closed')}
            onSendArticle={unsentArticle.publish}
            onUnsent={unsentArticle.keep}
          />
        </Suspense>
      )}
    </div>
  );
}
