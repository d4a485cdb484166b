import { useRef, useState } from 'react';
import type { BotDetail } from '@/contract/bots';
import { botErrorText } from '@/messaging/bots/botTexts';
import { currentSession } from '@/session/session';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';
import { useLatest } from '@/ui/useLatest';

/**
 * Does something on the server, one thing at a time. Gives whether it is done; it never fails. `ended` is the signal of
 * the session, and `explain` has words for what only this change meets.
 */
type ChangeBot = (
  work: (ended: AbortSignal) => Promise<BotDetail | undefined>,
  explain?: (failure: unknown) => string | null,
) => Promise<boolean>;

/** What every section of the settings gets. */
export interface BotSectionProps {
  bot: BotDetail;
  isOwner: boolean;
  isBusy: boolean;
  change: ChangeBot;
}

export function useBotChange(onUpdate: (bot: BotDetail) => void) {
  const [isBusy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const isRunning = useRef(false);
  const update = useLatest(onUpdate);
  useKeptFocus(isBusy);

  const change: ChangeBot = async (work, explain) => {
    const session = currentSession();
    if (session === null || isRunning.current) return false;
    isRunning.current = true;
    setBusy(true);
    setError('');
    try {
      const bot = await work(session.ended);
      if (session.ended.aborted) return false;
      if (bot) update(bot);
      return true;
    } catch (failure) {
      setError(explain?.(failure) ?? botErrorText(failure));
      return false;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };
  return { isBusy, error, change, forgetError: () => setError('') };
}
