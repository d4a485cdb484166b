/*
 * Draws a pop-up menu beside a trigger that the caller renders. DropdownMenu keeps the trigger
 * element and the end of the list that gets the focus, where null means closed; with both present
 * it mounts MenuPanel in the body. The panel is first rendered hidden, measures itself and the
 * trigger, takes its placement, and only then focuses an item. What closes it from inside goes
 * through `close`, whose argument says whether the trigger gets the focus back.
 */
import {
  type KeyboardEventHandler,
  type KeyboardEvent as ReactKeyboardEvent,
  type ReactNode,
  type RefCallback,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { useBackHandler } from '@/page/useBackHandler';
import { visualViewportRect } from '@/page/viewport';
import { classNames } from '@/ui/classNames';
import { liesOnDark } from './liesOnDark';
import { type MenuPlacement, placeMenu } from './menuPlacement';
import { steadyItems } from './steadyItems';

const BACK_PRIORITY = 300;

export interface MenuItem {
  /** Unique within its menu. */
  label: string;
  icon?: ReactNode;
  onSelect: () => void;
  /**
   * Disabled items are shown, but the arrow keys pass over them.
   */
  disabled?: boolean;
  danger?: boolean;
}

/**
 * The caller has to put both `ref` and `triggerProps` on the same element. Without the ref there
 * is nothing to place the menu by, and it stays closed.
 */
export interface MenuTrigger {
  open: boolean;
  toggle: () => void;
  /** For the trigger element: the menu is placed by it and gives the focus back to it. */
  ref: RefCallback<HTMLElement>;
  triggerProps: {
    id: string;
    'aria-haspopup': 'menu';
    'aria-expanded': boolean;
    'aria-controls': string | undefined;
    onKeyDown: KeyboardEventHandler;
  };
}

export interface DropdownMenuProps {
  trigger: (menu: MenuTrigger) => ReactNode;
  items: readonly (MenuItem | 'separator')[];
  align?: 'start' | 'end';
  className?: string;
}

/**
 * The arrow down key and a click open the menu at its first item, the arrow up key at its last.
 */
type FocusEnd = 'first' | 'last';

interface MenuPanelProps extends Pick<DropdownMenuProps, 'items' | 'className'> {
  id: string;
  triggerId: string;
  trigger: HTMLElement;
  alignRight: boolean;
  focusEnd: FocusEnd;
  close: (focusTrigger: boolean) => void;
}

/**
 * In the order of the document, which is the order the arrow keys follow.
 */
const enabledItems = (menu: HTMLElement) => [
  ...menu.querySelectorAll<HTMLElement>('[role="menuitem"]:enabled'),
];

/** The open menu. */
function MenuPanel({
  id,
  triggerId,
  trigger,
  alignRight,
  focusEnd,
  items,
  className,
  close,
}: MenuPanelProps) {
  // The items as they were on opening. Later changes of the prop leave this state alone, and
  // `steadyItems` is given both lists.
  const [opened] = useState(items);
  const menu = useRef<HTMLDivElement>(null);
  // Null until the menu has been measured. It is hidden until then, and a hidden element cannot
  // take the focus.
  const [placement, setPlacement] = useState<MenuPlacement | null>(null);
  // Decided once on opening: the device cannot hover, and the trigger shows no keyboard focus. The
  // first key pressed in the menu turns it off.
  const [isByFinger, setByFinger] = useState(
    () => matchMedia('(hover: none)').matches && !trigger.matches(':focus-visible'),
  );
  // Can be fixed to true, because the panel is mounted only while the menu is open.
  useBackHandler(true, () => close(true), BACK_PRIORITY);

  // A layout effect, so that the menu is measured and placed before the browser paints it.
  useLayoutEffect(() => {
    const element = menu.current;
    if (element === null) return;
    const place = () =>
      setPlacement(
        placeMenu({
          trigger: trigger.getBoundingClientRect(),
          // Its layout size: the opening animation scales only what is painted.
          menu: { width: element.offsetWidth, height: element.scrollHeight },
          viewport: visualViewportRect(),
          alignRight,
        }),
      );
    place();
    // Where the trigger stood on opening, for `onScroll` to compare with.
    const placedBy = trigger.getBoundingClientRect();
    const { innerWidth } = window;
    const hadKeyboard = document.documentElement.dataset.keyboard === 'open';

    const onMouseDown = (event: MouseEvent) => {
      const target = event.target as Node;
      // A press on the trigger is left to its own click. Closing here already would let that click
      // open the menu again. The focus is not given back, since the press outside decides where it
      // goes.
      if (!element.contains(target) && !trigger.contains(target)) close(false);
    };
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.key === 'Escape') close(true);
    };
    const onScroll = (event: Event) => {
      // Scrolling a long menu itself must not close it.
      if (event.target instanceof Node && element.contains(event.target)) return;
      const { left, top } = trigger.getBoundingClientRect();
      // Scrolling that leaves the trigger in place does no harm. A shift from 100 to 100.6 pixels
      // is let through, one from 100 to 102 closes the menu.
      if (Math.abs(left - placedBy.left) > 1 || Math.abs(top - placedBy.top) > 1) close(false);
    };
    const onResize = () => {
      // The keyboard leaves when the menu takes the focus from a field; that must not close the menu.
      if (hadKeyboard && window.innerWidth === innerWidth) place();
      else close(false);
    };
    document.addEventListener('mousedown', onMouseDown);
    document.addEventListener('keydown', onKeyDown);
    // Scroll events of inner containers do not bubble, so they are caught in the capture phase.
    // Removing the listener needs the same `true`.
    window.addEventListener('scroll', onScroll, true);
    window.addEventListener('resize', onResize);
    return () => {
      document.removeEventListener('mousedown', onMouseDown);
      document.removeEventListener('keydown', onKeyDown);
      window.removeEventListener('scroll', onScroll, true);
      window.removeEventListener('resize', onResize);
    };
  }, [trigger, alignRight, close]);

  // The effect below depends on this and not on the placement itself, so placing the menu again
  // does not pull the focus back to the first or last item.
  const isPlaced = placement !== null;
  useEffect(() => {
    if (!isPlaced || menu.current === null) return;
    const reachable = enabledItems(menu.current);
    (focusEnd === 'last' ? reachable.at(-1) : reachable[0])?.focus({ preventScroll: true });
  }, [isPlaced, focusEnd]);

  function moveFocus(event: ReactKeyboardEvent) {
    setByFinger(false);
    // The default is not prevented: the trigger gets the focus first, and the browser then moves
    // on from there instead of from the end of the body.
    if (event.key === 'Tab') return close(true);
    const reachable = enabledItems(event.currentTarget as HTMLElement);
    // This is -1 when the menu itself has the focus. Arrow down then leads to 0, the first item,
    // and arrow up to -1, the last.
    const current = reachable.indexOf(document.activeElement as HTMLElement);
    const steps: Record<string, number> = {
      ArrowDown: current + 1,
      ArrowUp: current < 0 ? -1 : current - 1,
      Home: 0,
      End: -1,
    };
    const step = steps[event.key];
    // Other keys keep their usual effect, so Enter and Space still press the focused item.
    if (step === undefined || reachable.length === 0) return;
    event.preventDefault();
    // Wraps round at both ends. With five items, down from the last gives 5 % 5 = 0, and up from
    // the first gives -1, which `at` counts from the end.
    reachable.at(step % reachable.length)?.focus();
  }

  return createPortal(
    <div
      ref={menu}
      id={id}
      role="menu"
      aria-labelledby={triggerId}
      tabIndex={-1}
      className={classNames('menu', liesOnDark(trigger) && 'on-dark', className)}
      data-upwards={placement?.opensUpwards || undefined}
      data-by-finger={isByFinger || undefined}
      style={
        placement
          ? { left: placement.left, top: placement.top, maxHeight: placement.maxHeight }
          : { visibility: 'hidden' }
      }
      onKeyDown={moveFocus}
    >
      {steadyItems(opened, items).map((item, index) =>
        item === 'separator' ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: separators have nothing else to tell them apart
          <hr key={index} />
        ) : (
          <button
            key={item.label}
            type="button"
            role="menuitem"
            tabIndex={-1}
            disabled={item.disabled}
            className={classNames('menu-item', item.danger && 'text-danger')}
            onClick={() => {
              // What the item opens gives the focus back to where it finds it now.
              close(true);
              item.onSelect();
            }}
          >
            {item.icon}
            <span>{item.label}</span>
          </button>
        ),
      )}
    </div>,
    document.body,
  );
}

/** The app's one pop-up menu. */
export function DropdownMenu({ trigger, items, align = 'end', className }: DropdownMenuProps) {
  const id = useId();
  const [element, setElement] = useState<HTMLElement | null>(null);
  const [focusEnd, setFocusEnd] = useState<FocusEnd | null>(null);
  // A key may ask for opening, but without a trigger element the menu stays closed.
  const open = focusEnd !== null && element !== null;
  const menuId = `${id}-menu`;
  // `end` means the right edge in left-to-right pages and the left edge in right-to-left ones: the
  // comparison below gives true !== false, so right, and true !== true, so left.
  const isRightToLeft = document.documentElement.dir === 'rtl';

  // Kept the same between renders, because the layout effect of the panel depends on it. A new
  // function each time would measure again and replace the position that scrolling is compared
  // with.
  const close = useCallback(
    (focusTrigger: boolean) => {
      setFocusEnd(null);
      if (focusTrigger) element?.focus({ preventScroll: true });
    },
    [element],
  );

  return (
    <>
      {trigger({
        open,
        toggle: () => setFocusEnd(open ? null : 'first'),
        ref: setElement,
        triggerProps: {
          id,
          'aria-haspopup': 'menu',
          'aria-expanded': open,
          'aria-controls': open ? menuId : undefined,
          onKeyDown: (event) => {
            // Enter and Space are not handled here; on a button they arrive as a click, for which
            // the caller has `toggle`.
            if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return;
            // Keeps the arrow key from scrolling the page, which would move the trigger.
            event.preventDefault();
            setFocusEnd(event.key === 'ArrowDown' ? 'first' : 'last');
          },
        },
      })}
      {open && (
        <MenuPanel
          id={menuId}
          triggerId={id}
          trigger={element}
          alignRight={(align === 'end') !== isRightToLeft}
          focusEnd={focusEnd}
          items={items}
          className={className}
          close={close}
        />
      )}
    </>
  );
}
