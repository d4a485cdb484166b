import { type ComponentType, useEffect, useState } from 'react';

/** Keeps room for the stories. Their code comes when the conversations are there, which people wait for. */
export function StoriesSlot({ isListReady }: { isListReady: boolean }) {
  const [loaded, setLoaded] = useState<{ StoriesRow: ComponentType } | null>(null);
  const isMissing = isListReady && loaded === null;
  useEffect(() => {
    if (!isMissing) return;
    let isGone = false;
    // The list is drawn first.
    const frame = requestAnimationFrame(() => {
      import('@/stories/StoriesRow').then(
        (module) => !isGone && setLoaded(module),
        () => undefined,
      );
    });
    return () => {
      isGone = true;
      cancelAnimationFrame(frame);
    };
  }, [isMissing]);
  return <div className="stories-room">{loaded && <loaded.StoriesRow />}</div>;
}
