import { Suspense, useEffect, useState } from 'react';
import { Outlet, useMatch } from 'react-router';
import { noteFirstContent } from '@/app/start/firstContent';
import { text } from '@/i18n/text';
import { useLanguage } from '@/i18n/translate';
import { isPositiveId } from '@/lib/ids';
import { useDialogs } from '@/messaging/dialogs/dialogHooks';
import { learnOwnMessages } from '@/messaging/send/overtakenKeys';
import { useMessageStore } from '@/messaging/store/messageStore';
import { useIsSigningOut } from '@/session/logout';
import { LazyScreen, ScreenOnDemand } from '@/ui/controls/ScreenOnDemand';
import { SplashScreen } from '@/ui/controls/SplashScreen';

/** Until what has just come is painted and can be pressed. */
const SETTLING_MS = 100;
const PATIENCE = 2000;

const signedInParts = new LazyScreen(
  async () => (await import('./SignedInParts')).SignedInParts,
  'screens',
  false,
);

// Who sends before the live features are there waits for them: what is caught up with is theirs to apply.
learnOwnMessages(async (userId) => {
  await import('@/app/liveFeatures');
  const { whenCaughtUp } = await import('@/messaging/sync/catchUpSync');
  await whenCaughtUp(userId);
});

/** Whether the list and the open conversation have been painted, or keep people waiting for too long. */
function useIsContentThere(): boolean {
  const dialogId = Number(useMatch('/chat/:dialogId')?.params.dialogId);
  const isReading = useMessageStore(
    ({ byDialog }) => isPositiveId(dialogId) && !byDialog[dialogId]?.loaded,
  );
  const isPending = useDialogs().isPending || isReading;
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    if (isOver) return;
    // No frame tells: browsers draw none for a tab in the background, which has to ring as well.
    const end = () => {
      setOver(true);
      noteFirstContent();
    };
    const timer = setTimeout(end, isPending ? PATIENCE : SETTLING_MS);
    return () => clearTimeout(timer);
  }, [isPending, isOver]);
  return isOver;
}

/** The frame around every signed-in screen. */
export function AuthedShell() {
  useLanguage();
  const isSigningOut = useIsSigningOut();
  const isContentThere = useIsContentThere();
  return (
    <>
      {isSigningOut ? (
        <SplashScreen label={text('Signing out…')} />
      ) : (
        <Suspense fallback={<SplashScreen label={text('Loading…')} />}>
          <Outlet />
        </Suspense>
      )}
      <Suspense>{isContentThere && <ScreenOnDemand screen={signedInParts} isDialog />}</Suspense>
    </>
  );
}
