/*
 * Decides whether, when and where the install card appears. On mount it gives up if the app is
 * installed, runs inside Telegram or was dismissed lately; otherwise it waits for the browser's
 * offer, or on iOS shows the card at once. The card's code is imported only then. Answering the
 * card either uses up the kept offer or stores the time of the dismissal, which starts the snooze.
 */
import { type ComponentType, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { safeStorage } from '@/lib/storage';
import { useInstallPlace } from '@/page/installPlace';
import { isTelegramMiniApp } from '@/page/telegram';
import { isIOSDevice } from '@/page/viewport';
import { useAuthStore } from '@/session/authStore';
import type { InstallCardProps } from './InstallCard';

const DISMISSED_KEY = 'osmire.install-dismissed-at';
/**
 * Thirty days in milliseconds, 2,592,000,000.
 */
const SNOOZE = 30 * 86_400_000;

/** The browser's own offer to install the page. Not every browser makes one. */
interface InstallEvent extends Event {
  prompt: () => Promise<unknown>;
  userChoice: Promise<{ outcome: 'accepted' | 'dismissed' }>;
}

/**
 * Home Screen apps on iOS report themselves through navigator.standalone, a property outside the
 * standard types, hence the cast.
 */
function isInstalled(): boolean {
  const modes = ['fullscreen', 'standalone', 'minimal-ui'];
  return (
    modes.some((mode) => matchMedia(`(display-mode: ${mode})`).matches) ||
    (navigator as { standalone?: boolean }).standalone === true
  );
}

function isSnoozed(): boolean {
  // A missing entry becomes 0 and an unreadable one NaN; neither is above 0, so both mean "not
  // snoozed".
  const dismissedAt = Number(safeStorage.get(DISMISSED_KEY));
  return dismissedAt > 0 && Date.now() - dismissedAt < SNOOZE;
}

/**
 * A prompt that fails counts as declined, so install() then snoozes the card as well.
 */
async function isAccepted(offer: InstallEvent): Promise<boolean> {
  try {
    await offer.prompt();
    return (await offer.userChoice).outcome === 'accepted';
  } catch {
    return false;
  }
}

/** Invites people to install the app where they can and have not declined lately. */
export function InstallPrompt() {
  const [Card, setCard] = useState<ComponentType<InstallCardProps> | null>(null);
  const [offer, setOffer] = useState<InstallEvent | null>(null);
  const isSignedIn = useAuthStore(({ user }) => user !== null);
  const place = useInstallPlace((state) => state.place);

  useEffect(() => {
    if (isInstalled() || isTelegramMiniApp() || isSnoozed()) return;
    // The import may finish after unmounting; this flag keeps it from setting state then.
    let isMounted = true;
    const hide = () => setCard(null);
    async function show() {
      const { InstallCard } = await import('./InstallCard');
      // React calls a function given to a state setter, so the component is wrapped in one that
      // returns it.
      if (isMounted) setCard(() => InstallCard);
    }
    function keepOffer(event: Event) {
      // Holds back the browser's own prompt. It comes before the snooze check so that an offer
      // repeated right after a refusal is silenced too.
      event.preventDefault();
      // Declined, the browser makes its offer anew at once.
      if (isSnoozed()) return;
      setOffer(event as InstallEvent);
      show().catch(() => undefined);
    }
    if (isIOSDevice()) show().catch(() => undefined);
    window.addEventListener('beforeinstallprompt', keepOffer);
    window.addEventListener('appinstalled', hide);
    return () => {
      isMounted = false;
      window.removeEventListener('beforeinstallprompt', keepOffer);
      window.removeEventListener('appinstalled', hide);
    };
  }, []);

  function dismiss() {
    setCard(null);
    safeStorage.set(DISMISSED_KEY, String(Date.now()));
  }

  async function install() {
    // Also stops a second click, since the offer is cleared before the answer is awaited.
    if (offer === null) return;
    // It can be taken once.
    setOffer(null);
    if (await isAccepted(offer)) setCard(null);
    else dismiss();
  }

  if (Card === null) return null;
  const card = <Card isPlaced={isSignedIn} onInstall={() => void install()} onDismiss={dismiss} />;
  // Signed in, the card exists only inside the place that a screen has registered; without one
  // nothing is rendered, but the offer is kept.
  if (isSignedIn) return place && createPortal(card, place);
  return card;
}
