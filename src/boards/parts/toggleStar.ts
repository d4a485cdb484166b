/*
 * Flips the star of a board on the server, then passes the change on or shows the error as a
 * toast.
 */
import type { Board } from '@/contract/boards';
import { isSignedIn } from '@/session/session';
import { boardChanged } from '@/tools/boards/boardChanged';
import { boardsApi } from '@/tools/boards/boardsApi';
import { describeBoardError } from '@/tools/boards/boardWording';
import { toast } from '@/ui/overlays/toast';

/** Stars a board, or takes its star away. It never fails. */
export async function toggleStar(
  userId: number,
  { id, starred }: Pick<Board, 'id' | 'starred'>,
): Promise<void> {
  try {
    await boardsApi.star(id, !starred);
    // Asked after the wait: whoever has signed out meanwhile gets neither the update nor a toast.
    if (isSignedIn(userId)) await boardChanged(userId, id);
  } catch (error) {
    if (isSignedIn(userId)) toast.error(describeBoardError(error));
  }
}
