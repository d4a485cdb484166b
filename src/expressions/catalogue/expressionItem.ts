import type { ExpressionKind } from '@/contract/expressions';

/** One of the device's own expressions, with its art. */
export interface SavedExpression {
  id: string;
  name: string;
  kind: ExpressionKind;
  mimeType: string;
  animated: boolean;
  createdAt: number;
  /** Absent for the default pack of its kind. */
  pack?: string;
  blob: Blob;
}

/** One choice of the picker, built in or saved on this device. */
export interface ExpressionItem {
  key: string;
  name: string;
  emoji?: string;
  kind: ExpressionKind;
  gift: boolean;
  gif: boolean;
  animated: boolean;
  url: string;
  poster?: string;
  mimeType: string;
  fileName?: string;
  saved?: SavedExpression;
}

/** The side of the square in which a message shows the art, in px; the width for a GIF. */
export const expressionDisplaySizes: Readonly<Record<ExpressionKind, number>> = {
  customEmoji: 96,
  sticker: 192,
  gift: 210,
  gif: 300,
};

const extensions: Readonly<Record<string, string>> = {
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/jpeg': 'jpg',
  'video/webm': 'webm',
  'video/mp4': 'mp4',
  'application/gzip': 'tgs',
};

export function extensionForMime(mimeType: string): string {
  return extensions[mimeType] ?? 'png';
}
