/** What this app uses of the object that Telegram's script gives a Mini App. */
export interface TelegramWebApp {
  initData: string;
  platform?: string;
  viewportHeight: number;
  viewportStableHeight: number;
  safeAreaInset?: TelegramInsets;
  contentSafeAreaInset?: TelegramInsets;
  BackButton: { show: () => void; hide: () => void; onClick: (press: () => void) => void };
  ready: () => void;
  expand: () => void;
  close: () => void;
  isVersionAtLeast: (version: string) => boolean;
  onEvent: (event: string, listener: () => void) => void;
  disableVerticalSwipes?: () => void;
  setHeaderColor: (color: string) => void;
  setBackgroundColor: (color: string) => void;
  setBottomBarColor?: (color: string) => void;
}

interface TelegramInsets {
  top?: number;
  bottom?: number;
}

declare global {
  interface Window {
    Telegram?: { WebApp?: TelegramWebApp };
  }
}

export function isTelegramMiniApp(): boolean {
  try {
    return (
      'TelegramWebviewProxy' in window ||
      Boolean(window.Telegram?.WebApp?.initData) ||
      location.hash.includes('tgWebApp') ||
      // Telegram's script leaves this for the pages that follow the first one.
      sessionStorage.getItem('__telegram__initParams') !== null
    );
  } catch {
    return false;
  }
}

/** Telegram's web client shows Mini Apps in a frame, where neither session nor keys can be reached. */
export function isTelegramWebFrame(): boolean {
  try {
    return isTelegramMiniApp() && window.self !== window.top;
  } catch {
    return true;
  }
}
