import { Suspense } from 'react';
import { useRoomStore } from '@/calls/rooms/roomStore';
import { LazyScreen, ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';

const roomScreen = new LazyScreen(async () => (await import('./RoomScreen')).RoomScreen);

/** The room that this device is in lies over every screen. Its code comes with the first lobby. */
export function RoomShell() {
  const isIdle = useRoomStore(({ status }) => status === 'idle');
  if (isIdle) return null;
  return (
    <Suspense>
      <ScreenOnDemand screen={roomScreen} isDialog />
    </Suspense>
  );
}
