import { useEffect, useState } from 'react';
import { isAnimatedWebp } from '@/lib/animatedWebp';
import { blobForObjectUrl } from './blobUrls';

/** The animation is announced in front of the pictures, behind a colour profile at most. */
const HEAD_BYTES = 65_536;

const known = new WeakMap<Blob, boolean>();

async function readMoves(url: string): Promise<boolean> {
  const file = blobForObjectUrl(url) ?? (await (await fetch(url)).blob());
  const moves = isAnimatedWebp(new Uint8Array(await file.slice(0, HEAD_BYTES).arrayBuffer()));
  known.set(file, moves);
  return moves;
}

/** Whether the picture at this address is a WebP that moves. */
export function useMovingPicture(url: string | null): boolean {
  const file = blobForObjectUrl(url);
  const answer = file === null ? undefined : known.get(file);
  const [found, setFound] = useState<{ url: string; moves: boolean }>();
  useEffect(() => {
    if (!url?.startsWith('blob:') || answer !== undefined) return;
    let isCurrent = true;
    readMoves(url).then(
      (moves) => isCurrent && setFound({ url, moves }),
      // It is gone, and another address on its way.
      () => undefined,
    );
    return () => {
      isCurrent = false;
    };
  }, [url, answer]);
  return answer ?? (found?.url === url && found.moves);
}
