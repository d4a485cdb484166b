/*
 * Two ordered lists of choices for the video and audio quality of a call, pairing a value with the
 * wording to show for it. The value types come from `CallState`, so a preset the call store
 * doesn't know fails to compile.
 */
import type { CallState } from '@/calls/callStore';
import { text } from '@/i18n/text';

interface Preset<Value> {
  value: Value;
  /** In English. */
  label: string;
  description?: string;
  /** The same in every language. */
  sign?: string;
}

/**
 * 480p and 720p have a `sign` and no description, so whoever shows the list must cope with either
 * one missing.
 */
export const videoQualityPresets: readonly Preset<CallState['videoQuality']>[] = [
  { value: 'auto', label: text('Auto'), description: text('Adaptive') },
  { value: '360p', label: text('360p'), description: text('Low bandwidth') },
  { value: '480p', label: text('480p'), sign: 'SD' },
  { value: '720p', label: text('720p'), sign: 'HD' },
  { value: '1080p', label: text('1080p'), description: text('Full HD') },
];

export const audioQualityPresets: readonly Preset<CallState['audioQuality']>[] = [
  { value: 'auto', label: text('Auto'), description: text('Adaptive bitrate') },
  { value: '64k', label: text('64 kbps'), description: text('Data saver') },
  { value: '96k', label: text('96 kbps'), description: text('Standard voice') },
  { value: '128k', label: text('128 kbps'), description: text('High quality') },
  { value: '192k', label: text('192 kbps'), description: text('Ultra voice') },
  { value: '320k', label: text('320 kbps'), description: text('Studio Hi-Fi') },
];
