import type { ReactNode } from 'react';
import { translate } from '@/i18n/translate';
import { Modal } from '@/ui/overlays/Modal';

/** What can be done with a message. */
export interface MessageAction {
  label: string;
  icon: ReactNode;
  onSelect: () => void;
  danger?: boolean;
}

export interface MessageActionPanelProps {
  /** Where the message was pressed, in pixels of the window. */
  x: number;
  y: number;
  /** To choose from, the likeliest first. */
  reactions: readonly string[];
  myReaction: string | null;
  onReact: (emoji: string) => void;
  actions: readonly MessageAction[];
  onClose: () => void;
}

export function MessageActionPanel({
  reactions,
  myReaction,
  onReact,
  actions,
  onClose,
}: MessageActionPanelProps) {
  const choose = (run: () => void) => () => {
    onClose();
    run();
  };
  return (
    <Modal open onClose={onClose} size="sm" ariaLabel={translate('Message actions')}>
      <fieldset aria-label={translate('Reactions')} className="flex overflow-x-auto border-b pb-2">
        {reactions.map((emoji) => (
          <button
            key={emoji}
            type="button"
            aria-label={translate('React with {0}', [emoji])}
            aria-pressed={emoji === myReaction}
            className="chip size-11 flex-none justify-center px-0 text-xl"
            onClick={choose(() => onReact(emoji))}
          >
            {emoji}
          </button>
        ))}
      </fieldset>
      {actions.map(({ label, icon, danger, onSelect }) => (
        <button
          key={label}
          type="button"
          className={`list-row ${danger ? 'text-danger' : ''}`}
          onClick={choose(onSelect)}
        >
          {icon}
          {label}
        </button>
      ))}
    </Modal>
  );
}
