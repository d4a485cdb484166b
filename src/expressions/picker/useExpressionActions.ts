import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { ExpressionTag } from '@/contract/expressions';
import { type ExpressionItem, extensionForMime } from '@/expressions/catalogue/expressionItem';
import { text } from '@/i18n/text';
import { withoutNotes } from '@/lib/cameraData/withoutNotes';
import { hapticLight } from '@/ui/haptics';
import { toast } from '@/ui/overlays/toast';
import { recordExpressionRecent } from './expressionSettings';

/** Whether it is sent; `kept` where its message in the conversation says that it is not, and tries again. */
export type SendExpression = (
  file: Blob,
  fileName: string,
  tag: ExpressionTag,
) => Promise<boolean | 'kept'>;

const NOT_SENT = text('Not sent. Try again.');
export const SENT = text('Sent');

async function readArt(
  { saved, url, mimeType }: ExpressionItem,
  signal: AbortSignal,
): Promise<Blob> {
  // What moves is kept as it was picked, and may come from a camera.
  if (saved) return withoutNotes(saved.blob);
  const response = await fetch(url, { signal });
  if (!response.ok) throw new Error(`The art answers ${response.status}.`);
  return new Blob([await response.arrayBuffer()], { type: mimeType });
}

/** Runs one action of the picker at a time, and says how it goes. */
export function useExpressionActions(onSend: SendExpression) {
  const [busy, setBusy] = useState<string | null>(null);
  const [message, setMessage] = useState('');
  const isBusy = useRef(false);
  const closed = useRef(new AbortController());
  useEffect(() => {
    const open = new AbortController();
    closed.current = open;
    return () => open.abort();
  }, []);

  /** `action` gives the message that stays. After the picker has closed, nothing more is shown. */
  async function run(
    what: string,
    action: (closed: AbortSignal) => Promise<string>,
  ): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    const { signal } = closed.current;
    const pressed = document.activeElement;
    setBusy(what);
    setMessage('');
    try {
      const outcome = await action(signal);
      if (!signal.aborted) setMessage(outcome);
    } finally {
      isBusy.current = false;
      if (!signal.aborted) {
        // At once: a button that rests while something is sent loses the focus, and keys would lead nowhere.
        flushSync(() => setBusy(null));
        if (document.activeElement === document.body && pressed instanceof HTMLElement) {
          pressed.focus({ preventScroll: true });
        }
      }
    }
  }

  /** Gives whether its message says in the conversation that it is not sent, while the picker is still open. */
  async function send(item: ExpressionItem, onSent: () => void): Promise<boolean> {
    let isKept = false;
    const { signal: end } = closed.current;
    await run(text('Sending…'), async (signal) => {
      try {
        const art = await readArt(item, signal);
        if (signal.aborted) return '';
        const { kind, emoji, name, animated, saved } = item;
        const fileName = `${kind}_${Date.now()}.${extensionForMime(art.type)}`;
        const outcome = await onSend(art, fileName, {
          k: kind,
          n: emoji ?? name,
          ...(animated ? { a: true } : {}),
        });
        if (!outcome) return NOT_SENT;
        if (outcome === 'kept') {
          isKept = true;
          return '';
        }
        recordExpressionRecent({
          ...(saved ? { id: saved.id } : { emoji: emoji ?? '' }),
          kind,
          name,
        });
        hapticLight();
        if (!signal.aborted) onSent();
        return SENT;
      } catch {
        if (!signal.aborted) toast.error('Could not send expression');
        return NOT_SENT;
      }
    });
    return isKept && !end.aborted;
  }

  return { busy, message, setMessage, run, send };
}
