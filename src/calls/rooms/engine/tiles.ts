export type TileSource = 'camera' | 'screen';

/**
 * Shows a participant's picture in this element, now and whenever it comes back. Null lets go of the element. Voices
 * need no element.
 */
export const attachTrack: (
  identity: string,
  source: TileSource,
  element: HTMLVideoElement | null,
) => void = () => undefined;
