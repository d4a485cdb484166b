import { withoutCameraData } from './withoutCameraData';
import { withoutVideoNotes } from './withoutVideoNotes';

/** A small picture or film that moves, without what tells of its camera, its place or its people. */
export async function withoutNotes(art: Blob): Promise<Blob> {
  const { type } = art;
  if (type.startsWith('video/')) return withoutVideoNotes(new File([art], '', { type }));
  if (!type.startsWith('image/')) return art;
  const clean = withoutCameraData(new Uint8Array(await art.arrayBuffer()), type);
  return clean ? new Blob([clean], { type }) : art;
}
