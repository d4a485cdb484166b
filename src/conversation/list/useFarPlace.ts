import { useEffect, useState } from 'react';
import { dialogEntry } from '@/messaging/store/messageStore';
import { hasRead } from '@/messaging/store/readHistory';
import { readAround } from '@/messaging/sync/fillGap';
import { beginVisit } from '@/messaging/sync/loadMessages';
import { readScrollPlace } from './scrollPlaces';

/** In milliseconds. Then the newest messages are better than none. */
const PATIENCE = 3000;

interface ListToCome {
  me: number;
  dialogId: number;
  /** Its newest messages are at hand. */
  isLoaded: boolean;
  /** It begins at a certain message. */
  isForMessage: boolean;
}

/**
 * After a reload, only the newest messages are at hand. True while the list waits for those at the place, further back,
 * where somebody has stopped reading.
 */
export function useFarPlace({ me, dialogId, isLoaded, isForMessage }: ListToCome): boolean {
  const [place] = useState(() => Number(readScrollPlace(me, dialogId)?.id ?? 0));
  const [state, setState] = useState(place > 0 && !isForMessage ? 'unknown' : 'ready');
  if (isLoaded && state === 'unknown') {
    setState(hasRead(dialogEntry(dialogId), place) ? 'ready' : 'far');
  }

  useEffect(() => {
    if (state !== 'far') return;
    const leaving = new AbortController();
    const end = () => {
      if (!leaving.signal.aborted) setState('ready');
    };
    const timer = setTimeout(end, PATIENCE);
    readAround(beginVisit(me, dialogId, leaving.signal), place).then(end, end);
    return () => {
      leaving.abort();
      clearTimeout(timer);
    };
  }, [state, me, dialogId, place]);
  return state === 'far';
}
