/*
 * Puts one person in large and up to six others in a strip. A shared screen takes the large place,
 * and if that person's camera is on as well, it goes into a small inset. The strip is picked from
 * the shared order on each render, so a speaker can come forward here without moving in that
 * order.
 */
import type { RoomParticipant } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import type { Size } from './callTileLayout';
import { ParticipantTile } from './ParticipantTile';

interface SpotlightLayoutProps {
  main: RoomParticipant;
  order: readonly string[];
  people: ReadonlyMap<string, RoomParticipant>;
  stage: Size;
  pinned: string | null;
  mirror: boolean;
  isModerator: boolean;
}

/**
 * Speaking outranks a camera, and a camera outranks neither: 2, 1 and 0.
 */
const importance = ({ isSpeaking, camOn }: RoomParticipant) => (isSpeaking ? 2 : Number(camOn));

/** One large picture, and a strip with some of the others. */
export function SpotlightLayout(props: SpotlightLayoutProps) {
  const { main, order, people, stage, pinned, mirror, isModerator } = props;
  const isNarrow = stage.width < stage.height || stage.width < 720;
  // Returning an empty array makes flatMap drop the entry, which leaves out the main person and
  // identities that are not in the map.
  const others = order.flatMap((identity) => {
    const person = identity === main.identity ? undefined : people.get(identity);
    return person ?? [];
  });
  // toSorted copies and is stable, so people of equal importance keep their places from the order.
  // Of nine others, a wide stage shows six and counts three as hidden; a narrow one shows four and
  // counts five.
  const shown = others
    .toSorted((one, other) => importance(other) - importance(one))
    .slice(0, isNarrow ? 4 : 6);
  const hidden = others.length - shown.length;
  return (
    <div className="spotlight" data-narrow={isNarrow || undefined}>
      <div className="spotlight-main" data-screen={main.screenOn || undefined}>
        <ParticipantTile
          participant={main}
          source={main.screenOn ? 'screen' : 'camera'}
          isPinned={main.identity === pinned}
          mirror={mirror}
          isModerator={isModerator}
          look="large"
        />
        {main.screenOn && main.camOn && (
          <ParticipantTile
            participant={main}
            isPinned={false}
            mirror={mirror}
            isModerator={false}
            look="compact"
            className="seat-inset"
          />
        )}
      </div>
      {shown.length > 0 && (
        <div className="spotlight-strip">
          {shown.map((participant) => (
            <ParticipantTile
              key={participant.identity}
              participant={participant}
              isPinned={false}
              mirror={mirror}
              isModerator={false}
              look="compact"
            />
          ))}
          {hidden > 0 && <span className="seat seat-more">{translate('+{0} more', [hidden])}</span>}
        </div>
      )}
    </div>
  );
}
