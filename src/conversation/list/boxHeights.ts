import type { ChatMessage, MessageType } from '@/contract/messages';
import { onPageEvent } from '@/lib/pageEvents';
import type { MessageBoxContent } from './messageBoxes';

const KEPT = 1000;
const ROW_ESTIMATE = 72;
/** Rows of pictures are higher. */
const pictureEstimates: Partial<Record<MessageType, number>> = {
  image: 280,
  video: 200,
  video_message: 224,
};
const estimateRow = ({ type }: ChatMessage) => pictureEstimates[type] ?? ROW_ESTIMATE;

/** In pixels, of boxes of all conversations; least recently measured first. */
const heights = new Map<string, number>();
let listWidth = 0;

// Texts that could not be read may be readable now, or the other way round.
onPageEvent('osmire:e2ee-epoch-changed', () => heights.clear());

const cacheKey = ({ key, messages }: MessageBoxContent) =>
  `${messages[0]?.dialogId}:${key}:${messages.length}`;

/** In another width the lines break elsewhere. */
export function noteListWidth(width: number): void {
  if (Math.abs(width - listWidth) < 1) return;
  heights.clear();
  listWidth = width;
}

export function rememberBoxHeight(box: MessageBoxContent, height: number): void {
  const key = cacheKey(box);
  heights.delete(key);
  heights.set(key, height);
  for (const oldest of heights.keys()) {
    if (heights.size <= KEPT) break;
    heights.delete(oldest);
  }
}

/** What a box that is not drawn keeps free. */
export function expectedBoxHeight(box: MessageBoxContent): number {
  return (
    heights.get(cacheKey(box)) ??
    box.messages.reduce((sum, message) => sum + estimateRow(message), 0)
  );
}
