import { Suspense } from 'react';
import { Outlet } from 'react-router';
import '@/app/liveFeatures';
import { FinishEncryptionSetupPrompt } from '@/account/recovery/FinishEncryptionSetupPrompt';
import { KeyRestoreGate } from '@/account/recovery/KeyRestoreGate';
import { AccountAiConsentGate } from '@/ai/AccountAiConsentGate';
import { CallSlot } from '@/calls/screen/CallSlot';
import { text } from '@/i18n/text';
import { translate, useLanguage } from '@/i18n/translate';
import { useRealtimeSync } from '@/messaging/sync/useRealtimeSync';
import { useIsSigningOut } from '@/session/logout';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { SplashScreen } from '@/ui/controls/SplashScreen';
import { ConnectionBanner } from './ConnectionBanner';
import { InAppMessageBanner } from './InAppMessageBanner';
import { MentionHandleOpener } from './MentionHandleOpener';
import { NativePushKeeper } from './NativePushKeeper';
import { SettingsSync } from './SettingsSync';
import { useCallWakeLock } from './useCallWakeLock';

/** The frame around every signed-in screen, and everything that runs as long as somebody is signed in. */
export function AuthedShell() {
  useLanguage();
  useRealtimeSync();
  useCallWakeLock();
  if (useIsSigningOut()) return <SplashScreen label={text('Signing out…')} />;
  return (
    <>
      <NativePushKeeper />
      <Suspense fallback={<RouteFallback label={translate('Loading…')} />}>
        <Outlet />
      </Suspense>
      <KeyRestoreGate />
      <FinishEncryptionSetupPrompt />
      <AccountAiConsentGate />
      <div className="pointer-events-none fixed inset-x-2 top-[calc(var(--osmire-viewport-top,0px)+max(0.5rem,var(--safe-top)))] z-90 flex flex-col items-center gap-2">
        <InAppMessageBanner />
        <ConnectionBanner />
      </div>
      <CallSlot />
      <MentionHandleOpener />
      <SettingsSync />
    </>
  );
}
