/*
 * Mounts the work and the overlays that accompany every signed-in screen: realtime sync, push
 * registration, settings sync, key and consent prompts, banners, calls and rooms. During sign-out
 * it renders nothing, so its children unmount and run their cleanups, while its own hooks go on
 * until the component itself is gone.
 */
import '@/app/liveFeatures';
import { useEffect } from 'react';
import { FinishEncryptionSetupPrompt } from '@/account/recovery/FinishEncryptionSetupPrompt';
import { KeyRestoreGate } from '@/account/recovery/KeyRestoreGate';
import { AccountAiConsentGate } from '@/ai/AccountAiConsentGate';
import { RoomShell } from '@/calls/rooms/screen/RoomShell';
import { CallSlot } from '@/calls/screen/CallSlot';
import { followDays } from '@/i18n/newDay';
import { useRealtimeSync } from '@/messaging/sync/useRealtimeSync';
import { SettingsSync } from '@/preferences/sync/SettingsSync';
import { useIsSigningOut } from '@/session/logout';
import { DueRemindersNotice } from '@/tools/reminders/due/DueRemindersNotice';
import { watchForLostFocus } from '@/ui/controls/lostFocus';
import { tellOfCutPastes } from '@/ui/forms/cutPaste';
import { ConnectionBanner } from './ConnectionBanner';
import { ExploreDailyAnalysisRunner } from './ExploreDailyAnalysisRunner';
import { InAppMessageBanner } from './InAppMessageBanner';
import { MentionHandleOpener } from './MentionHandleOpener';
import { NativePushKeeper } from './NativePushKeeper';
import { OpeningSign } from './OpeningSign';
import { useCallWakeLock } from './useCallWakeLock';

/** What runs as long as somebody is signed in, and what may come up over every screen. */
export function SignedInParts() {
  useRealtimeSync();
  useCallWakeLock();
  // The functions are themselves the effects: the empty list starts each once per mount, and what
  // they return is taken as cleanup.
  useEffect(watchForLostFocus, []);
  useEffect(tellOfCutPastes, []);
  useEffect(followDays, []);
  // Must stay below the hooks, because React needs the same hooks in the same order on every
  // render. Returning null here also makes NativePushKeeper unbind the device.
  if (useIsSigningOut()) return null;
  return (
    <>
      <NativePushKeeper />
      <KeyRestoreGate />
      <FinishEncryptionSetupPrompt />
      <AccountAiConsentGate />
      {/* A message is told for a moment only: also to whoever is in a call or has a dialog open. */}
      <div className="pointer-events-none fixed inset-x-2 top-[calc(var(--osmire-viewport-top,0px)+max(0.5rem,var(--safe-top)))] z-90 flex flex-col items-center gap-2 has-data-message-banner:z-118">
        <InAppMessageBanner />
        <DueRemindersNotice />
        <ConnectionBanner />
        <OpeningSign />
      </div>
      <CallSlot />
      <RoomShell />
      <MentionHandleOpener />
      <SettingsSync />
      <ExploreDailyAnalysisRunner />
    </>
  );
}
