/*
 * Lists the reactions in the store, each with its name. Every place starts its animation 20 ms
 * after the one before, so the third waits 40 ms.
 */
import { useRoomStore } from '@/calls/rooms/roomStore';
import { translate } from '@/i18n/translate';
import { NativeEmoji } from '@/ui/controls/NativeEmoji';

/** What people have just cheered with, the newest on top. */
export function RoomReactionsOverlay() {
  const reactions = useRoomStore((room) => room.reactions);
  return (
    <div className="cheers" role="log" aria-label={translate('Reactions')}>
      {reactions.map(({ id, emoji, name }, index) => (
        <span key={id} style={{ animationDelay: `${20 * index}ms` }}>
          <NativeEmoji char={emoji} />
          <bdi>{name}</bdi>
        </span>
      ))}
    </div>
  );
}
