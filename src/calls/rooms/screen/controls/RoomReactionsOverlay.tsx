import { useRoomStore } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import { NativeEmoji } from '@/ui/controls/NativeEmoji';

/** What people have just cheered with, the newest on top. */
export function RoomReactionsOverlay() {
  const reactions = useRoomStore((room) => room.reactions);
  const self = useRoomStore((room) => room.identity);
  return (
    <div className="cheers" role="log" aria-label={translate('Reactions')}>
      {reactions.map(({ id, identity, emoji, name }, index) => (
        <span key={id} style={{ animationDelay: `${20 * index}ms` }}>
          <NativeEmoji char={emoji} />
          <bdi>{identity === self ? translate('You') : name}</bdi>
        </span>
      ))}
    </div>
  );
}
