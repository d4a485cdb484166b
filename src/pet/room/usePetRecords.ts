/*
 * Holds pet, game and clock as state and keeps them in step with storage and server. While the
 * page is visible, one timer rereads the game and another syncs; events from this tab and others
 * reread it in between. `record` stores an event first and shows it when that has worked.
 */
import { useCallback, useEffect, useState } from 'react';
import { onPageEvent } from '@/lib/pageEvents';
import { loadZubiPet } from '@/pet/care/petStorage';
import { scheduleZubiSync, syncZubi } from '@/pet/care/syncZubi';
import type { ZubiGameEvent } from '@/pet/rules/gameRecord';
import { loadZubiGame, recordZubiGameEvent, zubiGameKey } from '@/pet/rules/gameStorage';

const REFRESH_MS = 60_000;
const SYNC_MS = 30_000;

/** The pet and its game as they are now: days pass, and other tabs and devices take part. */
export function usePetRecords(userId: number | undefined) {
  const [pet, setPet] = useState(() => loadZubiPet(userId));
  const [game, setGame] = useState(() => loadZubiGame(userId));
  const [clock, setClock] = useState(Date.now);
  const [saveError, setSaveError] = useState(false);

  const refresh = useCallback(() => {
    setGame(loadZubiGame(userId));
    setClock(Date.now());
  }, [userId]);

  useEffect(() => {
    if (userId === undefined) return;
    const leaving = new AbortController();
    const { signal } = leaving;
    const sync = () => {
      syncZubi(userId)
        .then(() => {
          // An answer that comes after leaving or changing the account is dropped.
          if (signal.aborted) return;
          refresh();
          setPet(loadZubiPet(userId));
        })
        // The device goes on with what it knows.
        .catch(() => undefined);
    };
    let timers: ReturnType<typeof setInterval>[] = [];
    const follow = () => {
      // Runs again on each return to the page or the network; without clearing, the timers would
      // add up.
      for (const timer of timers) clearInterval(timer);
      timers = [];
      if (document.hidden || signal.aborted) return;
      refresh();
      sync();
      timers = [setInterval(refresh, REFRESH_MS), setInterval(sync, SYNC_MS)];
    };
    follow();
    document.addEventListener('visibilitychange', follow, { signal });
    window.addEventListener('online', follow, { signal });
    onPageEvent('osmire:zubi-progress', refresh, signal);
    window.addEventListener(
      'storage',
      ({ key }) => {
        // The key is null when the whole storage was cleared.
        if (key === null || key === zubiGameKey(userId)) refresh();
      },
      { signal },
    );
    return () => {
      // Must come before `follow`, which then just clears the timers. The other way round it would
      // start new ones.
      leaving.abort();
      follow();
    };
  }, [userId, refresh]);

  /** False when the device could not keep it. */
  const record = useCallback(
    (event: ZubiGameEvent): boolean => {
      const { game: next, saved } = recordZubiGameEvent(userId, event);
      // A later save that works also takes the error away.
      setSaveError(!saved);
      if (saved) {
        setGame(next);
        scheduleZubiSync(userId);
      }
      return saved;
    },
    [userId],
  );

  return { pet, setPet, game, setGame, clock, saveError, record };
}
