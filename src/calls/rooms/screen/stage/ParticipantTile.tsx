/*
 * Draws one tile: the video, the avatar in its place while there is no picture, the name bar,
 * badges and controls. The parent passes everything in, and the tile itself turns the participant
 * into what is seen, such as the voice level. Since audio levels and participant objects can
 * change often, memo compares tiles with showsTheSame, which looks at the facts that are drawn and
 * not at the participant object. A new fact shown in the tile therefore has to be added to
 * shownFacts too, or its change alone draws nothing.
 */
import { type CSSProperties, memo } from 'react';
import type { TileSource } from '@/calls/rooms/engine/tiles';
import type { RoomParticipant } from '@/calls/rooms/roomStore';
import { pinParticipant } from '@/calls/rooms/roomView';
import { ModerationMenu } from '@/calls/rooms/screen/ModerationMenu';
import { translate, useLanguage } from '@/i18n/translate';
import { Avatar } from '@/ui/controls/Avatar';
import { IconButton } from '@/ui/controls/IconButton';
import {
  HandIcon,
  type IconComponent,
  MicOffIcon,
  PinIcon,
  SecurityIcon,
  ShieldOffIcon,
  SignalIcon,
  SignalOffIcon,
  UnpinIcon,
} from '@/ui/icons';
import { ParticipantVideo } from './ParticipantVideo';

export interface ParticipantTileProps {
  participant: RoomParticipant;
  source?: TileSource;
  isPinned: boolean;
  mirror: boolean;
  isModerator: boolean;
  look?: 'plain' | 'large' | 'compact';
  className?: string;
  /** In pixels, where the parent reckons it out. */
  width?: number;
}

const avatarSizes = { plain: 72, large: 112, compact: 40 };
/**
 * The weights also serve as React keys, so no two may be equal.
 */
const barWeights = [0.5, 1, 0.7];

/**
 * Speaking counts only with the microphone on. Both the drawing and the comparison use this, so
 * they agree on when loudness matters.
 */
const speaks = ({ isSpeaking, micOn }: RoomParticipant) => isSpeaking && micOn;

/** What a tile shows of somebody. Loudness counts only while it is seen. */
const shownFacts = (person: RoomParticipant): readonly unknown[] => [
  person.identity,
  person.name,
  person.avatarUrl,
  person.isLocal,
  person.micOn,
  person.camOn,
  person.screenOn,
  person.quality,
  person.handRaised,
  person.encrypted,
  speaks(person) && person.audioLevel,
];

/**
 * Two participant objects with equal facts count as the same person unchanged, so the tile is
 * skipped. For instance, a silent person's audioLevel may go from 0.01 to 0.02 without a redraw,
 * as that fact is false both times. The remaining props are compared by identity.
 */
function showsTheSame(before: ParticipantTileProps, after: ParticipantTileProps): boolean {
  const { participant: one, ...restBefore } = before;
  const { participant: other, ...restAfter } = after;
  const facts = shownFacts(other);
  return (
    shownFacts(one).every((fact, index) => fact === facts[index]) &&
    Object.entries({ ...restBefore, ...restAfter }).every(
      ([key, value]) => restBefore[key as keyof typeof restBefore] === value,
    )
  );
}

/**
 * The added 0.2 keeps the bars moving from a visible base, and the limits keep each between 3 and
 * 12 pixels. A level of 0.64 gives about 6.2, 10.1 and 7.8; a level of 0 gives 2.4, raised to 3.
 */
function VoiceBars({ level }: { level: number }) {
  return (
    <span className="voice" aria-hidden="true">
      {barWeights.map((weight) => (
        <i
          key={weight}
          style={{ blockSize: Math.max(3, 12 * Math.min(1, level * weight + 0.2)) }}
        />
      ))}
    </span>
  );
}

function TileBadge({
  icon: Icon,
  label,
  look,
}: Record<'label' | 'look', string> & { icon: IconComponent }) {
  return (
    <span role="img" aria-label={label} title={label} className="seat-badge" data-look={look}>
      <Icon size={16} />
    </span>
  );
}

/**
 * Poor and lost share a label and differ in the icon. One of the two encryption badges is there in
 * either case, so the row is never empty.
 */
function Badges({ handRaised, quality, encrypted }: RoomParticipant) {
  const isLost = quality === 'lost';
  return (
    <>
      {handRaised && <TileBadge icon={HandIcon} label={translate('Hand raised')} look="hand" />}
      {(isLost || quality === 'poor') && (
        <TileBadge
          icon={isLost ? SignalOffIcon : SignalIcon}
          label={translate('Poor connection')}
          look="warning"
        />
      )}
      {encrypted ? (
        <TileBadge icon={SecurityIcon} label={translate('End-to-end encrypted')} look="safe" />
      ) : (
        <TileBadge icon={ShieldOffIcon} label={translate('Not encrypted yet')} look="danger" />
      )}
    </>
  );
}

/** Somebody in the room, or what they share. */
export const ParticipantTile = memo(function ParticipantTile(props: ParticipantTileProps) {
  const { participant, source = 'camera', isPinned, mirror, isModerator } = props;
  const { look = 'plain', className = '', width } = props;
  const { identity, name, avatarUrl, isLocal, micOn, camOn, screenOn, audioLevel } = participant;
  useLanguage();
  const isScreen = source === 'screen';
  // A screen tile looks at the shared screen alone: a camera that is on does not count as its
  // picture.
  const hasPicture = isScreen ? screenOn : camOn;
  const isSpeaking = speaks(participant);
  // Full strength is reached at an audioLevel of 0.25. A level of 0.16 becomes 0.64, which makes
  // --voice 1.384 on the avatar; the most it can be is 1.6.
  const level = Math.min(1, audioLevel * 4);
  const person = isLocal ? translate('{0} (You)', [name]) : name;
  return (
    <article
      className={`seat ${className}`}
      aria-label={person}
      data-look={look}
      data-speaks={isSpeaking || undefined}
      style={width === undefined ? undefined : { inlineSize: width }}
    >
      <ParticipantVideo
        identity={identity}
        source={source}
        mirror={isLocal && mirror && !isScreen}
        visible={hasPicture}
      />
      {!hasPicture && (
        <span
          className="seat-face"
          style={isSpeaking ? ({ '--voice': 1 + 0.6 * level } as CSSProperties) : undefined}
        >
          <Avatar src={avatarUrl} name={name} size={avatarSizes[look]} />
        </span>
      )}
      <div className="seat-bar">
        <span className="seat-name">
          {!micOn && (
            <MicOffIcon size={15} className="seat-muted" aria-label={translate('Microphone off')} />
          )}
          {isSpeaking && <VoiceBars level={level} />}
          <span dir="auto">{isScreen ? translate('{0} · presenting', [person]) : person}</span>
        </span>
        {look !== 'compact' && <Badges {...participant} />}
      </div>
      {look !== 'compact' && (
        <div className="seat-controls">
          <IconButton
            size="lg"
            label={isPinned ? translate('Unpin') : translate('Pin to screen')}
            onClick={() => pinParticipant(isPinned ? null : identity)}
          >
            {isPinned ? <UnpinIcon /> : <PinIcon />}
          </IconButton>
          {isModerator && !isLocal && (
            <ModerationMenu participant={participant} label={translate('Participant options')} />
          )}
        </div>
      )}
      {isPinned && (
        <span className="seat-pin" aria-hidden="true">
          <PinIcon size={15} />
        </span>
      )}
    </article>
  );
}, showsTheSame);
