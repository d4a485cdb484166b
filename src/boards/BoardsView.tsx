import { useParams } from 'react-router';
import { useAuthStore } from '@/session/authStore';
import { MainNavDock } from '@/ui/controls/MainNavDock';
import { BoardScreen } from './board/BoardScreen';
import { BoardsHome } from './home/BoardsHome';

/** The boards of whoever is signed in, or the one that the address names. */
export function BoardsView() {
  const { boardId } = useParams();
  const userId = useAuthStore(({ user }) => user?.id);
  if (userId === undefined) return null;
  return (
    <>
      {boardId === undefined ? (
        <BoardsHome key={userId} userId={userId} />
      ) : (
        <BoardScreen key={`${userId} ${boardId}`} userId={userId} boardId={boardId} />
      )}
      <MainNavDock active="boards" />
    </>
  );
}
