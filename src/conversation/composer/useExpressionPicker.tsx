import { useCallback, useEffect, useRef, useState } from 'react';
import type { MessageField } from '@/conversation/composer/text/useMessageField';
import { loadEmojiCatalog } from '@/expressions/catalogue/useEmojiCatalog';
import { translate } from '@/i18n/translate';
import { whenIdle } from '@/lib/whenIdle';
import type { SendTarget } from '@/messaging/send/sealOutgoing';
import { useBackHandler } from '@/page/useBackHandler';
import { EmojiIcon } from '@/ui/icons';
import { lazyPart } from '@/ui/overlays/lazyPart';
import { ToolButton } from './ToolButton';
import { useSendExpression } from './useSendExpression';

const ExpressionPicker = lazyPart(async () => ({
  default: (await import('@/expressions/picker/ExpressionPicker')).ExpressionPicker,
}));

function preload(): void {
  void ExpressionPicker.preload();
  loadEmojiCatalog().catch(() => undefined);
}

const BACK_PRIORITY = 70;
/** As long as its style takes for the way out. */
const LEAVE_MS = 140;

function insertEmoji(field: MessageField, emoji: string): void {
  const before = document.activeElement;
  const { text, selection } = field.now();
  const caret = selection.start + emoji.length;
  const next = text.slice(0, selection.start) + emoji + text.slice(selection.end);
  field.write(next, { start: caret, end: caret });
  // Who chooses by keyboard goes on choosing.
  if (before instanceof HTMLElement && before.matches(':focus-visible')) before.focus();
}

/** Emoji, stickers, GIFs and gifts. They take the place of the on-screen keyboard. */
export function useExpressionPicker(target: SendTarget, field: MessageField) {
  const { ref, edited } = field;
  const [isOpen, setOpen] = useState(false);
  /** It stays for its way out. Whoever opens it again meanwhile gets a new one, which knows what was chosen last. */
  const [shown, setShown] = useState<{ isOpen: boolean; opening: number } | null>(null);
  if (isOpen !== (shown?.isOpen ?? false)) {
    setShown({ isOpen, opening: (shown?.opening ?? 0) + Number(isOpen) });
  }
  const panel = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  const sendExpression = useSendExpression(target);

  function close() {
    if (panel.current?.contains(document.activeElement)) button.current?.focus();
    setOpen(false);
  }
  useBackHandler(isOpen, close, BACK_PRIORITY);
  useEffect(() => whenIdle(preload), []);
  useEffect(() => {
    if (shown === null || shown.isOpen) return;
    const timer = setTimeout(() => setShown(null), LEAVE_MS);
    return () => clearTimeout(timer);
  }, [shown]);

  const toggle = useCallback(() => {
    // Puts the on-screen keyboard away.
    ref.current?.blur();
    setOpen((wasOpen) => !wasOpen);
  }, [ref]);

  return {
    isOpen,
    /** When something else is pressed, which takes the focus itself. */
    hide: useCallback(() => setOpen(false), []),
    button: (
      <ToolButton
        ref={button}
        icon={EmojiIcon}
        label={translate('Emoji, stickers, GIFs and gifts')}
        isOpen={isOpen}
        onPress={toggle}
      />
    ),
    panel: shown && (
      <div key={shown.opening} ref={panel} className="writing-picker" inert={!isOpen}>
        <ExpressionPicker
          key={edited?.id ?? 0}
          allowMedia={edited === null}
          onEmoji={(emoji) => insertEmoji(field, emoji)}
          onSend={sendExpression}
          onClose={close}
          meanwhile={
            <div className="composer-panel picker-opening">
              <p role="status" className="sr-only">
                {translate('Opening emoji…')}
              </p>
            </div>
          }
        />
      </div>
    ),
  };
}
