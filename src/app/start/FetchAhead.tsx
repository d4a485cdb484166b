import { useEffect } from 'react';
import { authedShell, chatLayout, conversationScreen, registerPage } from '@/app/shell/lazyScreens';
import { getLanguage, loadPersian, loadPersianPart } from '@/i18n/translate';
import { whenIdle } from '@/lib/whenIdle';
import { currentUserId } from '@/session/authStore';
import { firstContent } from './firstContent';
import { registerServiceWorker } from './serviceWorker';

/** What people turn to just when there is no connection. In some private windows no worker has stored its code. */
const neededOffline = [
  () => import('@/account/sign-out/SignOutQuestion'),
  () => import('@/calls/direct/screen/DirectConnectModal'),
  () => import('@/conversation/composer/attach/ShareMenu'),
  () => import('@/media/compose/MediaComposer'),
  () => import('@/media/record/RecorderSheet'),
];

function fetchForOffline(): void {
  if (navigator.serviceWorker?.controller) return;
  for (const load of neededOffline) load().catch(() => undefined);
}

function fetchChats(): void {
  authedShell.preload();
  chatLayout.preload();
  conversationScreen.preload();
  import('@/crypto/identity/keyService').catch(() => undefined);
  import('@/app/shell/SignedInParts').catch(() => undefined);
  // Messages that it formats would change their height when it comes.
  import('@/tools/markdown/LazyMarkdownReader')
    .then(({ loadMarkdownReader }) => loadMarkdownReader())
    .catch(() => undefined);
  // Without a connection it could not come any more, and would take the conversation from the screen.
  import('@/conversation/row/menu/lazyMessageMenu')
    .then(({ MessageMenu }) => MessageMenu.preload())
    .catch(() => undefined);
  // Whoever opens a search by keyboard types on at once: until it is there, those letters go nowhere.
  import('@/chat-list/search/lazyGlobalSearch')
    .then(({ GlobalSearch }) => GlobalSearch.preload())
    .catch(() => undefined);
  import('@/conversation/search/lazyConversationSearch')
    .then(({ ConversationSearch }) => ConversationSearch.preload())
    .catch(() => undefined);
  whenIdle(fetchForOffline);
}

function fetchAhead(): void {
  const isSignedOut = currentUserId() === null;
  if (isSignedOut) registerPage.preload();
  if (getLanguage() === 'fa') loadPersian().catch(() => undefined);
  // Nobody who switches to Persian at the door should see English in between.
  else if (isSignedOut) loadPersianPart('start').catch(() => undefined);
  if (import.meta.env.PROD) void registerServiceWorker();
  if (currentUserId() !== null) fetchChats();
}

/**
 * Brings what comes next for most people before they ask for it. Stands beside the first screen, whose
 * own code it must not hold up: React runs the effect when that screen is there. The messages come first, too.
 */
export function FetchAhead(): null {
  useEffect(() => {
    if (currentUserId() === null) whenIdle(fetchAhead);
    else void firstContent.then(() => whenIdle(fetchAhead));
    // Who only looks at the sign-in page does not pay for the chats; who begins to sign in finds them there.
    const began = new AbortController();
    const onBegin = () => {
      began.abort();
      fetchChats();
    };
    for (const event of ['pointerdown', 'keydown', 'input']) {
      window.addEventListener(event, onBegin, { signal: began.signal });
    }
    return () => began.abort();
  }, []);
  return null;
}
