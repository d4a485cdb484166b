import type { RoomParticipant } from '@/calls/rooms/roomStore';
import { bestGridShape, type Size } from './callTileLayout';
import { ParticipantTile } from './ParticipantTile';

const PADDING = 12;
const GAP = 8;
const SHAPE = 16 / 9;

interface TileGridProps {
  /** Of the people on this page. */
  order: readonly string[];
  people: ReadonlyMap<string, RoomParticipant>;
  stage: Size;
  pinned: string | null;
  mirror: boolean;
  isModerator: boolean;
}

/** Everybody of one page in tiles of the same size, each row centred. */
export function TileGrid({ order, people, stage, pinned, mirror, isModerator }: TileGridProps) {
  const free = { width: stage.width - 2 * PADDING, height: stage.height - 2 * PADDING };
  const { cols, rows } = bestGridShape(order.length, free);
  const cellWidth = (free.width - GAP * (cols - 1)) / cols;
  const cellHeight = (free.height - GAP * (rows - 1)) / rows;
  const width = Math.max(0, Math.min(cellWidth, cellHeight * SHAPE));
  return (
    // As wide as a full row, so that the tiles break into the chosen columns. The half pixel is for rounding.
    <div className="tile-grid" style={{ inlineSize: cols * width + (cols - 1) * GAP + 0.5 }}>
      {order.map((identity) => {
        const participant = people.get(identity);
        if (participant === undefined) return null;
        return (
          <ParticipantTile
            key={identity}
            participant={participant}
            source={participant.screenOn && !participant.camOn ? 'screen' : 'camera'}
            isPinned={identity === pinned}
            mirror={mirror}
            isModerator={isModerator}
            look={order.length <= 2 ? 'large' : 'plain'}
            width={width}
          />
        );
      })}
    </div>
  );
}
