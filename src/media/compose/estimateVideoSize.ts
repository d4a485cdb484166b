/*
 * Predicts how many bytes a video will take once exported, by arithmetic alone, without encoding
 * anything.
 */
import {
  type MediaEdits,
  type MediaInfo,
  mediaOutputSize,
  needsVideoExport,
  trimmedDuration,
  type VideoQuality,
} from '@/media/editor/mediaEdits';
import { SOUND_BITRATE, videoBitrateForSide } from '@/media/export/videoBitrate';

/** What the container adds to pictures and sound. */
const OVERHEAD = 1.04;

export function estimateVideoSize(
  file: File,
  info: MediaInfo,
  edits: MediaEdits,
  quality: VideoQuality,
): number {
  if (!needsVideoExport(edits, quality)) return file.size;
  const { width, height } = mediaOutputSize(info, edits, quality);
  const sound = edits.muted ? 0 : SOUND_BITRATE;
  const bitsPerSecond = videoBitrateForSide(Math.min(width, height)) + sound;
  // Divides by 8 to get bytes: 10 seconds at 2,000,000 bits per second are 2,500,000 bytes, or
  // about 2,600,000 with the overhead.
  return Math.ceil(((trimmedDuration(info, edits) * bitsPerSecond) / 8) * OVERHEAD);
}
