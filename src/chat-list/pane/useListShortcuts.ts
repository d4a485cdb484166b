/*
 * Listens for keys on the window while the component is mounted: Ctrl or ⌘ with K searches, with a
 * digit opens a conversation, and a question mark shows the help. The listener is added once and
 * reads the current entries and callbacks from a ref that is renewed after every render.
 */
import { useEffect, useRef } from 'react';
import { useNavigate } from 'react-router';
import { botPath, type InboxEntry } from '@/messaging/bots/botInbox';
import { isPageCovered } from '@/page/pageCover';
import { shortcutKey } from '@/page/shortcutKey';

const pathOfEntry = (entry: InboxEntry) =>
  entry.kind === 'bot' ? botPath(entry.bot.handle) : `/chat/${entry.dialog.dialogId}`;

/**
 * A question mark typed into a field is text. The shortcuts with Ctrl or ⌘ don't ask this and work
 * while writing.
 */
function isWriting(): boolean {
  const { activeElement } = document;
  return (
    activeElement instanceof HTMLElement &&
    (activeElement.isContentEditable || activeElement.matches('input, textarea'))
  );
}

interface Shortcuts {
  entries: readonly InboxEntry[];
  onSearch: () => void;
  onHelp: () => void;
}

/** The keys that work wherever the focus is. */
export function useListShortcuts(shortcuts: Shortcuts): void {
  const navigate = useNavigate();
  const latest = useRef({ ...shortcuts, navigate });
  useEffect(() => {
    latest.current = { ...shortcuts, navigate };
  });
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (isPageCovered()) return;
      const { entries, onSearch, onHelp, navigate: go } = latest.current;
      const { ctrlKey, metaKey } = event;
      const key = shortcutKey(event);
      // The browser's own action is cancelled only for keys that do something here.
      const run = (action: () => void) => {
        event.preventDefault();
        action();
      };
      if (ctrlKey || metaKey) {
        if (key === 'k') return run(onSearch);
        // Digits count from 1, so Ctrl + 1 opens `entries[0]`. With five entries, Ctrl + 9 finds
        // none and is left to the browser.
        const entry = /^[1-9]$/.test(key) ? entries[Number(key) - 1] : undefined;
        if (entry !== undefined) run(() => go(pathOfEntry(entry)));
      } else if (['?', '؟'].includes(key) && !isWriting()) {
        run(onHelp);
      }
    };
    window.addEventListener('keydown', onKeyDown);
    return () => window.removeEventListener('keydown', onKeyDown);
  }, []);
}
