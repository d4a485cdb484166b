import { onPageEvent } from '@/lib/pageEvents';
import type { MessageBoxContent } from './messageBoxes';

const KEPT = 1000;
const ROW_ESTIMATE = 72;

interface Measured {
  width: number;
  height: number;
}

/** Of all conversations; least recently measured first. */
const heights = new Map<string, Measured>();

// Texts that could not be read may be readable now, or the other way round.
onPageEvent('osmire:e2ee-epoch-changed', () => heights.clear());

const cacheKey = ({ key, messages }: MessageBoxContent) =>
  `${messages[0]?.dialogId}:${key}:${messages.length}`;

export function rememberBoxHeight(box: MessageBoxContent, { width, height }: Measured): void {
  const key = cacheKey(box);
  heights.delete(key);
  heights.set(key, { width, height });
  for (const oldest of heights.keys()) {
    if (heights.size <= KEPT) break;
    heights.delete(oldest);
  }
}

/** What a box that is not drawn keeps free. In another width its lines would break elsewhere. */
export function expectedBoxHeight(box: MessageBoxContent, width: number): number {
  const known = heights.get(cacheKey(box));
  if (known && (width === 0 || Math.abs(known.width - width) < 1)) return known.height;
  return box.messages.length * ROW_ESTIMATE;
}
