/*
 * Measures the stage and lays the people out as a paged grid or around one large picture. The size
 * and an open panel decide how many tiles a page holds; useTiles then derives the order and the
 * spotlight from the store and from its own last result. Tiles picks the layout, keeps the page
 * within range and passes the people on as a map, with the order as a list of identities.
 */
import { useEffect, useMemo, useRef } from 'react';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { setPage } from '@/calls/rooms/roomView';
import { formatNumber, translate, useLanguage } from '@/i18n/translate';
import { IconButton } from '@/ui/controls/IconButton';
import { ChevronEndIcon, ChevronStartIcon } from '@/ui/icons';
import { orderTiles, pickSpotlight, type Size, tilesPerPage } from './callTileLayout';
import { SpotlightLayout } from './SpotlightLayout';
import { TileGrid } from './TileGrid';
import { useElementSize } from './useElementSize';
import './stage.css';

/** Both rest on their last result, which is what keeps people in their places. */
function useTiles(pageSize: number) {
  const participants = useRoomStore((room) => room.participants);
  const pinned = useRoomStore((room) => room.pinned);
  const activeSpeaker = useRoomStore((room) => room.activeSpeaker);
  const last = useRef<{ order: string[]; spotlight: string | null }>({
    order: [],
    spotlight: null,
  });
  // The ref is no dependency, so storing a result starts no new calculation. The next change of
  // people, page size or pin begins from the order stored by then.
  const order = useMemo(
    () => orderTiles(last.current.order, participants, pageSize, pinned),
    [participants, pageSize, pinned],
  );
  const spotlight = useMemo(
    () => pickSpotlight(participants, pinned, activeSpeaker, last.current.spotlight),
    [participants, pinned, activeSpeaker],
  );
  // Written after the commit and not while rendering, so a render that React throws away leaves
  // nothing behind in the remembered order.
  useEffect(() => {
    last.current = { order, spotlight };
  }, [order, spotlight]);
  return { participants, pinned, order, spotlight };
}

/** Its buttons and the distance to the edge: over a tile, it would hide a name. */
const PAGER_HEIGHT = 56;

function Pager({ page, count }: { page: number; count: number }) {
  return (
    <div className="stage-pager">
      <IconButton
        size="lg"
        label={translate('Previous page')}
        disabled={page === 0}
        onClick={() => setPage(page - 1)}
      >
        <ChevronStartIcon />
      </IconButton>
      <span>
        {formatNumber(page + 1)} / {formatNumber(count)}
      </span>
      <IconButton
        size="lg"
        label={translate('Next page')}
        disabled={page >= count - 1}
        onClick={() => setPage(page + 1)}
      >
        <ChevronEndIcon />
      </IconButton>
    </div>
  );
}

function Tiles({ stage }: { stage: Size }) {
  const isPanelOpen = useRoomStore(({ panel }) => panel !== 'none');
  const layout = useRoomStore((room) => room.layout);
  const page = useRoomStore((room) => room.page);
  const mirror = useRoomStore((room) => room.mirror);
  const isModerator = useRoomStore((room) => room.isModerator);
  const pageSize = tilesPerPage(stage, isPanelOpen);
  const { participants, pinned, order, spotlight } = useTiles(pageSize);
  const people = new Map(participants.map((person) => [person.identity, person]));

  // At least one page, even with nobody there, so shownPage cannot fall below 0. Ten people at
  // four to a page make three pages.
  const pageCount = Math.max(1, Math.ceil(order.length / pageSize));
  const shownPage = Math.min(page, pageCount - 1);
  // People leaving or a larger page size can put the stored page past the end. The clamped page is
  // drawn at once, and the store follows: with three pages, a stored 4 becomes 2.
  useEffect(() => {
    if (page !== shownPage) setPage(shownPage);
  }, [page, shownPage]);

  // In 'auto', a pin, a shared screen or a room of at most two people is enough for the large
  // picture.
  const wantsSpotlight =
    layout === 'speaker' ||
    (layout === 'auto' &&
      (pinned !== null ||
        participants.length <= 2 ||
        participants.some(({ screenOn }) => screenOn)));
  const shared = { people, stage, pinned, mirror, isModerator };
  if (wantsSpotlight) {
    const main = people.get(spotlight ?? '');
    return main ? <SpotlightLayout {...shared} main={main} order={order} /> : null;
  }
  const first = shownPage * pageSize;
  const hasPager = pageCount > 1;
  // Only the tiles' room shrinks. The page size above comes from the full stage, so the pager's
  // own height cannot change the number of pages.
  const room = hasPager ? { ...stage, height: stage.height - PAGER_HEIGHT } : stage;
  return (
    <>
      <TileGrid {...shared} stage={room} order={order.slice(first, first + pageSize)} />
      {hasPager && <Pager page={shownPage} count={pageCount} />}
    </>
  );
}

/** Everybody in the room, as tiles of one size or around one large picture. */
export function RoomStage() {
  useLanguage();
  const [ref, stage] = useElementSize();
  return (
    <div ref={ref} className="stage">
      {/* Without a size all tiles would be on the wrong page first, and that is remembered. */}
      {stage.width > 0 && <Tiles stage={stage} />}
    </div>
  );
}
