/*
 * Draws a link in an answer as a link inside the app, with an icon and a name. renderSource passes
 * on what sourcePath accepts, and SourceLink looks the name up among the dialogs or among the
 * boards of the map.
 */
import { Link } from 'react-router';
import { useMapState } from '@/advisor/memory/mapState';
import { translate, useLanguage } from '@/i18n/translate';
import { getDialogDisplayInfo } from '@/messaging/dialogs/dialogDisplay';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import type { RenderLink } from '@/tools/markdown/readerSettings';
import { BoardsIcon, ChatIcon } from '@/ui/icons';
import { sourcePath } from './linkSources';

const BOARD = '/chat/boards/';

/** The way from a sentence to what it comes from: it says where it leads. */
function SourceLink({ path, text }: { path: string; text: string }) {
  useLanguage();
  const { data: dialogs } = useDialogs();
  const boards = useMapState(({ inputs }) => inputs?.boards);
  const isBoard = path.startsWith(BOARD);
  // /chat/4?message=9 becomes 4: the prefix goes first, then the query.
  const id = path.slice(isBoard ? BOARD.length : '/chat/'.length).split('?')[0];
  const dialog = isBoard ? undefined : dialogs?.find(({ dialogId }) => String(dialogId) === id);
  const board = isBoard ? boards?.find((each) => each.id === id) : undefined;
  const name = dialog ? getDialogDisplayInfo(dialog).name : board?.title;
  // A bare ↗ has no letter and a repeated address tells a reader nothing, so both give way to the
  // title, or to a general word while none is found.
  const isNamed = /\p{L}/u.test(text) && !text.includes('/chat/');
  const otherwise = translate(isBoard ? 'Board' : 'Conversation');
  return (
    <Link to={path} className="advisor-source">
      {isBoard ? <BoardsIcon size={13} /> : <ChatIcon size={13} />}
      <bdi>{isNamed ? text : (name ?? otherwise)}</bdi>
    </Link>
  );
}

export const renderSource: RenderLink = (address, text) => {
  const path = sourcePath(address);
  return path && <SourceLink path={path} text={text} />;
};
