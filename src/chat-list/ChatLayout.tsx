import {
  type CSSProperties,
  memo,
  type RefObject,
  Suspense,
  startTransition,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react';
import { Outlet, useLocation, useNavigate } from 'react-router';
import { translate, useLanguage } from '@/i18n/translate';
import { whenIdle } from '@/lib/whenIdle';
import { useDmTransitionStore } from '@/messaging/dialogs/dmTransitionStore';
import { RouteFallback } from '@/ui/controls/RouteFallback';
import { OpeningScreen } from './OpeningScreen';
import { ChatSidebar } from './pane/ChatSidebar';
import { aimingHandlers } from './rows/heldRows';
import { useReminderLink } from './useReminderLink';
import './chatLayout.css';

const wide = window.matchMedia('(min-width: 1024px)');

function subscribeToWidth(listener: () => void): () => void {
  wide.addEventListener('change', listener);
  return () => wide.removeEventListener('change', listener);
}

const detailPaths =
  /^\/(explore|zubi|settings|chat\/(explore|bots|boards|zubi))(?![a-z])|^\/chat\/\d+/;

const Detail = memo(function Detail() {
  return (
    <Suspense fallback={<RouteFallback label={translate('Loading…')} />}>
      <Outlet />
    </Suspense>
  );
});

/** On narrow screens the open screen lies over the list, and follows the finger that pulls it aside. */
function usePlaceOfDetail(isOpen: boolean): CSSProperties {
  const { backX, isDragging, isExiting } = useDmTransitionStore();
  const transition = 'transform 180ms cubic-bezier(0.2, 0, 0, 1)';
  if (isDragging) return { transform: `translate3d(${backX}px, 0, 0)` };
  if (isExiting) {
    return { transform: 'translate3d(100%, 0, 0)', transition: isOpen ? transition : undefined };
  }
  if (isOpen) return { transform: 'translate3d(0, 0, 0)', transition };
  return { transform: 'translate3d(100%, 0, 0)', visibility: 'hidden' };
}

/** Who opens a screen by keyboard goes on in it, past the whole list, and from its row after leaving it. */
function useFocusOnTheWay(
  detail: RefObject<HTMLElement | null>,
  pathname: string,
  isOpen: boolean,
): void {
  const before = useRef(pathname);
  useEffect(() => {
    const left = before.current;
    before.current = pathname;
    if (left === pathname) return;
    const { activeElement, body } = document;
    if (isOpen) {
      const isByKey = activeElement?.matches('.list-pane :focus-visible:not(input)');
      // The settings hide the list, and what had the focus in it.
      if (isByKey || activeElement === body) detail.current?.focus({ preventScroll: true });
    } else if (activeElement === body || activeElement === detail.current) {
      const row = document.querySelector<HTMLElement>(`.list-pane a[href="${CSS.escape(left)}"]`);
      row?.focus({ preventScroll: true });
    }
  }, [detail, pathname, isOpen]);
}

interface DetailPaneProps {
  pathname: string;
  isOpen: boolean;
  isWide: boolean;
}

/** Apart from the list, which need not be drawn anew while this one moves. */
function DetailPane({ pathname, isOpen, isWide }: DetailPaneProps) {
  const navigate = useNavigate();
  const openingId = useDmTransitionStore((state) => state.openingId);
  const isExiting = useDmTransitionStore((state) => state.isExiting);
  const isOpening = openingId !== null && !isOpen && !isWide;
  const place = usePlaceOfDetail(isOpen || isOpening);
  const detail = useRef<HTMLElement>(null);
  useFocusOnTheWay(detail, pathname, isOpen);

  useEffect(() => {
    if (isOpen || !isExiting) return;
    const frame = requestAnimationFrame(() => useDmTransitionStore.getState().reset());
    return () => cancelAnimationFrame(frame);
  }, [isOpen, isExiting]);

  useEffect(() => {
    if (openingId === null) return;
    const end = () => useDmTransitionStore.getState().setOpening(null);
    if (isOpen) end();
    // Whoever goes back meanwhile never gets there.
    window.addEventListener('popstate', end);
    return () => window.removeEventListener('popstate', end);
  }, [openingId, isOpen]);

  return (
    <main
      ref={detail}
      tabIndex={-1}
      className="pane detail-pane outline-none"
      inert={!isWide && !isOpen && !isOpening}
      style={isWide ? undefined : place}
    >
      <Detail />
      {isOpening && (
        <OpeningScreen
          dialogId={openingId}
          leave={() => {
            useDmTransitionStore.getState().setOpening(null);
            navigate('/chat', { replace: true });
          }}
        />
      )}
    </main>
  );
}

/** The router shows the next screen once it is drawn, which takes a slow phone too long to leave a press unanswered. */
function answerPress(): void {
  const dialogId = Number(/^\/chat\/(\d+)$/.exec(location.pathname)?.[1]);
  if (dialogId > 0) useDmTransitionStore.getState().setOpening(dialogId);
}

/** Whoever opens a conversation from a notification waits for its messages, not for the list that they cover. */
function useIsListWanted(isCovered: boolean): boolean {
  const [isWanted, setWanted] = useState(!isCovered);
  if (!isWanted && !isCovered) setWanted(true);
  useEffect(() => whenIdle(() => startTransition(() => setWanted(true))), []);
  return isWanted;
}

/** The list beside the open screen; on narrow ones, behind it. */
export function ChatLayout() {
  useLanguage();
  const { pathname } = useLocation();
  const isOpen = detailPaths.test(pathname);
  const isWide = useSyncExternalStore(subscribeToWidth, () => wide.matches);
  const isListWanted = useIsListWanted(isOpen && !isWide);
  useReminderLink(!/^\/chat\/\d/.test(pathname));

  return (
    <div className="app-viewport app-panes chat-layout">
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: links are pressed by keys as well */}
      <aside
        className="pane list-pane"
        aria-label={translate('Chats')}
        inert={!isWide && isOpen}
        onClick={isWide || isOpen ? undefined : answerPress}
        {...aimingHandlers}
      >
        {isListWanted && <ChatSidebar />}
      </aside>
      <DetailPane pathname={pathname} isOpen={isOpen} isWide={isWide} />
    </div>
  );
}
