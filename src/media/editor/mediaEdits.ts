/** Fractions of a frame. */
export interface CropRect {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface FramePoint {
  x: number;
  y: number;
}

export type Rotation = 0 | 90 | 180 | 270;
export type EditFilter = 'none' | 'mono' | 'warm' | 'cool' | 'vivid' | 'vintage';

interface EditStroke {
  /** Fractions of the edited frame. */
  points: readonly FramePoint[];
  color: string;
  /** Fraction of the shorter side of the edited frame. */
  width: number;
}

export interface EditTextLabel extends FramePoint {
  value: string;
  /** Fraction of the shorter side of the edited frame. */
  size: number;
  color: string;
}

/** What is done to a photo or a video before it is sent. The Android shell reads the same record. */
export interface MediaEdits {
  /** What is kept of the source, before turn and flips. */
  crop: CropRect;
  /** Clockwise. */
  rotation: Rotation;
  flipX: boolean;
  flipY: boolean;
  brightness: number;
  contrast: number;
  saturation: number;
  filter: EditFilter;
  strokes: readonly EditStroke[];
  texts: readonly EditTextLabel[];
  /** Seconds. */
  trimStart: number;
  /** Null keeps a video to its end. */
  trimEnd: number | null;
  muted: boolean;
  /** The final size of a photo, where it was chosen. */
  resize?: { width: number; height: number };
}

export interface MediaInfo {
  width: number;
  height: number;
  /** Seconds; 0 for pictures. */
  duration: number;
}

export const videoQualityOptions = [360, 480, 720, 1080, 'original'] as const;
export type VideoQuality = (typeof videoQualityOptions)[number];
export type ImageQuality = 'hd' | 'sd';

export const fullFrame: CropRect = { x: 0, y: 0, w: 1, h: 1 };

export const defaultMediaEdits = (): MediaEdits => ({
  crop: fullFrame,
  rotation: 0,
  flipX: false,
  flipY: false,
  brightness: 1,
  contrast: 1,
  saturation: 1,
  filter: 'none',
  strokes: [],
  texts: [],
  trimStart: 0,
  trimEnd: null,
  muted: false,
});

export function hasVisualEdits(edits: MediaEdits): boolean {
  const { crop, rotation, flipX, flipY, brightness, contrast, saturation, filter } = edits;
  return (
    edits.resize !== undefined ||
    crop.w !== 1 ||
    crop.h !== 1 ||
    rotation !== 0 ||
    flipX ||
    flipY ||
    [brightness, contrast, saturation].some((value) => value !== 1) ||
    filter !== 'none' ||
    edits.strokes.length > 0 ||
    edits.texts.length > 0
  );
}

export function needsVideoExport(edits: MediaEdits, quality: VideoQuality): boolean {
  const { trimStart, trimEnd, muted } = edits;
  const isWhole = trimStart === 0 && trimEnd === null && !muted;
  return quality !== 'original' || hasVisualEdits(edits) || !isWhole;
}

export const trimmedEnd = ({ duration }: MediaInfo, { trimEnd }: MediaEdits) =>
  Math.min(duration, trimEnd ?? duration);

export const trimmedDuration = (info: MediaInfo, edits: MediaEdits) =>
  Math.max(0, trimmedEnd(info, edits) - edits.trimStart);

interface Size {
  width: number;
  height: number;
}

export const isOnItsSide = ({ rotation }: Pick<MediaEdits, 'rotation'>) => rotation % 180 === 90;

/** The kept part of the source, turned, before it is resized. */
export function croppedSize(
  { width, height }: Size,
  edits: Pick<MediaEdits, 'crop' | 'rotation'>,
): Size {
  const [across, down] = [edits.crop.w * width, edits.crop.h * height];
  return isOnItsSide(edits) ? { width: down, height: across } : { width: across, height: down };
}

/** In whole pixels. A limit bounds the shorter side, as the names of video qualities do, and enlarges nothing. */
export function mediaOutputSize(
  info: MediaInfo,
  edits: MediaEdits,
  limit: VideoQuality = 'original',
): Size {
  const { width, height } = edits.resize ?? croppedSize(info, edits);
  const scale = limit === 'original' ? 1 : Math.min(1, limit / Math.min(width, height));
  return {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  };
}
