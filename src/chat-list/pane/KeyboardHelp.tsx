/*
 * Lists the keyboard shortcuts as rows of keys and action, both translated when drawn. The groups
 * are joined in a fixed order, and the preference `enterSends` picks which of the two sending
 * groups goes in the middle.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { useChatPrefsStore } from '@/preferences/chatPrefsStore';
import { Modal } from '@/ui/overlays/Modal';

const toFind = [
  [text('Ctrl / ⌘ + K'), text('Search everything')],
  [text('Ctrl / ⌘ + 1–9'), text('Jump to the Nth chat')],
] as const;
/** The setting "Enter key sends" decides. */
const toSend = [
  [text('Enter'), text('Send message')],
  [text('Shift + Enter'), text('New line')],
] as const;
const toSendWithCommand = [
  [text('Ctrl / ⌘ + Enter'), text('Send message')],
  [text('Enter'), text('New line')],
] as const;
/**
 * Entries made of symbols alone are plain strings, because the pattern `/^\W+$/` below shows them
 * untranslated. One letter, as in "Esc", sends a label through `translate`.
 */
const inConversations = [
  [text('↑ (empty composer)'), text('Edit your last message')],
  ['↑ ↓', text('From message to message')],
  ['← →', text('Buttons in a message')],
  [text('Esc'), text('Cancel reply / edit / search')],
  ['?', text('Show this help')],
] as const;

export function KeyboardHelp({ open, onClose }: { open: boolean; onClose: () => void }) {
  const enterSends = useChatPrefsStore((state) => state.enterSends);
  // Only one sending group may be joined: both have a row for "Enter", and the key text serves as
  // the React key, which has to be unique.
  const shortcuts = [...toFind, ...(enterSends ? toSend : toSendWithCommand), ...inConversations];
  return (
    <Modal open={open} onClose={onClose} size="sm" title={translate('Keyboard shortcuts')}>
      <dl className="grid gap-1">
        {shortcuts.map(([keys, action]) => (
          <div key={keys} className="flex min-h-9 items-center justify-between gap-4">
            <dt>{translate(action)}</dt>
            <dd>
              <kbd className="control rounded-sm px-2 py-0.5 font-medium font-sans text-sm">
                {/^\W+$/.test(keys) ? keys : translate(keys)}
              </kbd>
            </dd>
          </div>
        ))}
      </dl>
    </Modal>
  );
}
