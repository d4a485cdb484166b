/**
 * Chooses the player for a file by name or MIME type, vector first; anything unknown is an image.
 */
type ExpressionMediaFormat = 'lottie' | 'video' | 'image';

export function expressionMediaFormat(mimeType = '', name = ''): ExpressionMediaFormat {
  if (/\.(tgs|lottie)$/i.test(name) || mimeType === 'application/gzip') return 'lottie';
  if (mimeType.startsWith('video/') || /\.(webm|mp4)$/i.test(name)) return 'video';
  return 'image';
}
