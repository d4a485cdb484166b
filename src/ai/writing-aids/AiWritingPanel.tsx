/*
 * Shows a modal in which a writer can pick between asking about the conversation and drafting a
 * message, and then gets the drafting form or whatever stands in its way. The outer component only
 * supplies the modal; the inner one owns the view, the mode and the suggestions hook. Its body is
 * picked by a fixed ladder in which the first match wins: chooser, access check, unavailable,
 * consent, form. A suggestion that is used goes up through onUse and closes the panel.
 */
import './writingPanel.css';
import { type ReactNode, useState } from 'react';
import type { WritingMode } from '@/contract/ai';
import type { DialogType } from '@/contract/dialogs';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { EmptyState } from '@/ui/controls/EmptyState';
import { IconButton } from '@/ui/controls/IconButton';
import { Spinner } from '@/ui/controls/Spinner';
import { AiIcon, BackIcon, ChatIcon, ChevronEndIcon, ComposeIcon, XIcon } from '@/ui/icons';
import { Modal } from '@/ui/overlays/Modal';
import { AiChatConsentCard } from './AiChatConsentCard';
import { useAiWritingSuggestions } from './useAiWritingSuggestions';
import { WritingForm } from './WritingForm';

interface AiWritingPanelProps {
  open: boolean;
  onClose: () => void;
  dialogId: number;
  dialogType: DialogType;
  /** What stands in the message field. */
  draft: string;
  /** Takes the text that shall stand there instead. */
  onUse: (text: string) => void;
  /** Opens the assistant of the conversation. */
  onAskConversation?: (() => void) | undefined;
  /** Off while AI is: only the assistant is offered then. */
  showWriting?: boolean;
}

/** What AI can do for somebody who writes. Nothing of it is sent before they send it themselves. */
export function AiWritingPanel(props: AiWritingPanelProps) {
  const { open, onClose } = props;
  useLanguage();
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="lg"
      bare
      ariaLabel={translate('Osmire AI')}
      initialFocus="panel"
    >
      <Panel {...props} />
    </Modal>
  );
}

/** Each opening begins anew: the dialog forgets its content when it closes. */
function Panel(props: AiWritingPanelProps) {
  const { onClose, dialogId, dialogType, draft, onUse, onAskConversation } = props;
  // Without onAskConversation there is nothing to choose between, so the panel starts on writing.
  // The prop is read for this once, at mount; a later change does not move the view.
  const [view, setView] = useState<'choose' | 'write'>(onAskConversation ? 'choose' : 'write');
  // A draft of spaces alone counts as none and starts in reply mode, while "see you" starts in
  // rewrite. Later edits of the draft leave the mode alone.
  const [mode, setMode] = useState<WritingMode>(draft.trim() ? 'rewrite' : 'reply');
  // Called above the view switch, so the outcome and the running request belong to the panel and
  // not to the form, which comes and goes with the view.
  const writing = useAiWritingSuggestions(dialogId, dialogType);

  function content(): ReactNode {
    if (view === 'choose') {
      return (
        <Chooser
          {...props}
          onWrite={() => {
            setView('write');
          }}
        />
      );
    }
    // Must come before the availability test: the hook reports available as false while it is
    // still checking, so in the other order a pending check would show as unavailable.
    if (writing.checkingAvailability) {
      return (
        <p role="status" className="writing-wait">
          <Spinner aria-hidden="true" />
          {translate('Checking AI access…')}
        </p>
      );
    }
    if (!writing.available) {
      return (
        <EmptyState
          icon={<AiIcon />}
          title={translate('AI writing is unavailable')}
          description={translate(
            'Ask your administrator to enable Osmire AI Pro for your account, then try again.',
          )}
        />
      );
    }
    // Asked only once AI is known to be available. When a grant turns needsConsent false, the next
    // render falls through to the form, so nothing here has to switch the view.
    if (writing.needsConsent) {
      return (
        <AiChatConsentCard
          encrypted={writing.encrypted}
          onAllow={writing.grantConsent}
          onDecline={onClose}
        />
      );
    }
    return (
      <WritingForm
        dialogId={dialogId}
        draft={draft}
        mode={mode}
        onMode={setMode}
        writing={writing}
        onUse={(suggestion) => {
          // The text is handed over before the close, while this content is still mounted.
          onUse(suggestion);
          onClose();
        }}
      />
    );
  }

  return (
    <>
      <header className="dialog-header writing-head">
        {view === 'write' && onAskConversation && (
          <IconButton
            label={translate('AI actions')}
            onClick={() => {
              // The hook outlives the form here, so going back has to abort its request and clear
              // its drafts explicitly.
              writing.reset();
              setView('choose');
            }}
          >
            <BackIcon />
          </IconButton>
        )}
        <div className="dialog-heading">
          <small>{translate('Osmire AI')}</small>
          <h2 className="dialog-title">
            {view === 'choose'
              ? translate('Choose an AI action')
              : translate('Make your message sound right')}
          </h2>
        </div>
        <IconButton label={translate('Close')} size="sm" variant="surface" onClick={onClose}>
          <XIcon />
        </IconButton>
      </header>
      <div className="dialog-body">{content()}</div>
    </>
  );
}

function Chooser({
  onClose,
  onAskConversation,
  showWriting = true,
  onWrite,
}: AiWritingPanelProps & { onWrite: () => void }) {
  // Asks for this panel to close before the assistant is opened.
  const ask = () => {
    onClose();
    onAskConversation?.();
  };
  // The titles serve as React keys further down, so they must differ from each other. With
  // showWriting off, the list holds the assistant alone.
  const actions = [
    {
      icon: ChatIcon,
      title: text('Ask @Osmire'),
      detail: text('Summarize, find information, decisions and tasks in this chat'),
      choose: ask,
    },
    ...(showWriting
      ? [
          {
            icon: ComposeIcon,
            title: text('Writing assistant'),
            detail: text('Reply, continue or rewrite your draft'),
            choose: onWrite,
          },
        ]
      : []),
  ];
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for fields
    <div role="group" aria-label={translate('AI actions')} className="card-list">
      {actions.map(({ icon: Icon, title, detail, choose }) => (
        <button key={title} type="button" className="list-row" onClick={choose}>
          <Icon className="text-accent-ink" />
          <span className="min-w-0 flex-1 text-start">
            <b className="block font-semibold">{translate(title)}</b>
            <span className="text-muted text-sm">{translate(detail)}</span>
          </span>
          <ChevronEndIcon size={17} className="text-faint" />
        </button>
      ))}
    </div>
  );
}
