/*
 * Reads the reactions of one direct conversation for the signed-in user, and reads them again at
 * each change notice for the same user and dialog. What was read is kept with its user and dialog,
 * and is handed out only while both still match.
 */
import { useEffect, useState } from 'react';
import type { MessageReactions } from '@/contract/messages';
import { onPrivateReactionsChanged, readPrivateReactions } from '@/crypto/payload/privateReactions';
import { useAuthStore } from '@/session/authStore';

export type PrivateReactions = Readonly<Record<number, MessageReactions>>;

/** One for all, so that rows without reactions are not drawn again. */
const noReactions: PrivateReactions = {};

/** The reactions of a direct conversation that travelled encrypted, by message. */
export function usePrivateReactions(dialogId: number, kind: 'direct' | 'group'): PrivateReactions {
  const userId = useAuthStore(({ user }) => user?.id);
  const [found, setFound] = useState({ userId, dialogId, reactions: noReactions });

  useEffect(() => {
    if (kind !== 'direct' || userId === undefined) return;
    let newest = 0;
    const load = async () => {
      newest += 1;
      const turn = newest;
      const reactions = await readPrivateReactions(userId, dialogId);
      // An earlier read may end later.
      if (turn === newest) setFound({ userId, dialogId, reactions });
    };
    // A failed read leaves the reactions found before in place; the next notice tries again.
    const tryToLoad = () => {
      load().catch(() => undefined);
    };
    tryToLoad();
    const stop = onPrivateReactionsChanged((ofUser, ofDialog) => {
      if (ofUser === userId && ofDialog === dialogId) tryToLoad();
    });
    return () => {
      // A read still under way holds a finite turn, so its result is dropped after cleanup.
      newest = Number.POSITIVE_INFINITY;
      stop();
    };
  }, [userId, dialogId, kind]);

  // Just after a switch the state still holds the former conversation's reactions, and this check
  // keeps them off the new one's rows.
  const isCurrent = kind === 'direct' && found.userId === userId && found.dialogId === dialogId;
  return isCurrent ? found.reactions : noReactions;
}
