import { useRoomStore } from '@/calls/rooms/roomStore';
import { text } from '@/i18n/text';
import { LazyScreen, ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';
import { SplashScreen } from '@/ui/controls/SplashScreen';

const roomScreen = new LazyScreen(async () => (await import('./RoomScreen')).RoomScreen);

/** The room that this device is in lies over every screen. Its code comes with the first lobby. */
export function RoomShell() {
  const isIdle = useRoomStore(({ status }) => status === 'idle');
  if (isIdle) return null;
  return (
    <ScreenOnDemand
      screen={roomScreen}
      isDialog
      meanwhile={
        <div className="fixed inset-0 z-100 bg-background">
          <SplashScreen label={text('Loading…')} />
        </div>
      }
    />
  );
}
