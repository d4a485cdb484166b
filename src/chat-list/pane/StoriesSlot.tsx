import { type ComponentType, useEffect, useState } from 'react';

const LIST_FIRST_MS = 100;

/** Keeps room for the stories. Their code comes when the conversations are there, which people wait for. */
export function StoriesSlot({ isListReady }: { isListReady: boolean }) {
  const [loaded, setLoaded] = useState<{ StoriesRow: ComponentType } | null>(null);
  const isMissing = isListReady && loaded === null;
  useEffect(() => {
    if (!isMissing) return;
    let isGone = false;
    const load = () => {
      import('@/stories/StoriesRow').then(
        (module) => !isGone && setLoaded(module),
        () => undefined,
      );
    };
    // The list is drawn and can be pressed by then.
    const timer = setTimeout(load, LIST_FIRST_MS);
    return () => {
      isGone = true;
      clearTimeout(timer);
    };
  }, [isMissing]);
  return <div className="stories-room">{loaded && <loaded.StoriesRow />}</div>;
}
