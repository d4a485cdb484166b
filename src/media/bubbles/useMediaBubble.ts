import { useState } from 'react';
import { usePerfStore } from '@/appearance/perfStore';
import type { ChatMessage } from '@/contract/messages';
import { type MessageMedia, useMessageMedia } from '@/media/load/useMessageMedia';

/** A message with its file, as every bubble takes it. */
export interface MediaBubble extends MessageMedia {
  message: ChatMessage;
  isSending: boolean;
  /** Somebody has asked for the file and waits for it: put away meanwhile, the row would end the download. */
  isAwaited: boolean;
  /** Allows the download where files don't load by themselves. */
  load: () => void;
}

export function useMediaBubble(message: ChatMessage): MediaBubble {
  const loadsByItself = usePerfStore(({ mediaAutoload }) => mediaAutoload);
  const [isWanted, setWanted] = useState(false);
  const isSending = message._status === 'sending';
  const allowNetwork =
    loadsByItself || isWanted || isSending || message._localPreviewUrl !== undefined;
  const media = useMessageMedia(message, allowNetwork);
  return {
    ...media,
    message,
    isSending,
    isAwaited: isWanted && media.state === 'loading',
    load: () => setWanted(true),
  };
}
