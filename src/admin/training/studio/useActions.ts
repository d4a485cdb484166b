import { useState } from 'react';
import { trainingErrorText } from '@/admin/training/trainingErrorText';
import { currentSession } from '@/session/session';
import { useKeptFocus } from '@/ui/controls/useKeptFocus';

export interface Actions {
  isBusy: boolean;
  /** How the last action went. */
  status: string;
  say: (status: string) => void;
  /** The signal ends with the session: what an action reads after a wait must not come from another account. */
  run: (action: (signal: AbortSignal) => Promise<unknown>) => Promise<void>;
}

/** For buttons that share one line in which the person reads how it went. */
export function useActions(): Actions {
  const [isBusy, setBusy] = useState(false);
  const [status, say] = useState('');
  useKeptFocus(isBusy);
  return {
    isBusy,
    status,
    say,
    async run(action) {
      const session = currentSession();
      if (session === null) return;
      setBusy(true);
      say('');
      try {
        await action(session.ended);
      } catch (error) {
        say(trainingErrorText(error));
      }
      setBusy(false);
    },
  };
}
