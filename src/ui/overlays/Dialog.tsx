import {
  createContext,
  type HTMLAttributes,
  type PointerEvent,
  type ReactNode,
  useContext,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { translate, useLanguage } from '@/i18n/translate';
import { askBefore, type UnsavedWork } from '@/page/unsavedWork';
import { useBackHandler } from '@/page/useBackHandler';
import { classNames } from '@/ui/classNames';
import { IconButton } from '@/ui/controls/IconButton';
import { XIcon } from '@/ui/icons';
import { AfterDialog } from './AfterDialog';
import { scrollByKey } from './scrollByKey';
import { isTopmostDialog, lockBodyScroll, unlockBodyScroll } from './scrollLock';
import { wrapTab } from './wrapTab';

/** How long a dialog takes to leave the screen. */
export const EXIT_MS = 220;
const DRAG_TO_CLOSE = 110;
const BACK_PRIORITY = 200;

export const DialogContext = createContext<{
  isOpen: boolean;
  /** What stands in the dialog. Whoever dismisses that is asked for it. */
  unsaved: Set<UnsavedWork>;
  /** For a close button among its children: asks as all other ways out do. */
  dismiss: () => void;
} | null>(null);

export interface DialogProps extends Pick<HTMLAttributes<HTMLElement>, 'onFocus' | 'onInput'> {
  open: boolean;
  /** The owner closes the dialog by setting `open` to false here. */
  onClose: () => void;
  title?: ReactNode;
  description?: ReactNode;
  /** Names a dialog without a title. */
  ariaLabel?: string;
  children?: ReactNode;
  footer?: ReactNode;
  size?: 'sm' | 'md' | 'lg';
  /** `adaptive` is a bottom sheet on phones and a centred panel elsewhere. */
  placement?: 'adaptive' | 'top';
  dismissable?: boolean;
  /** Only the children, without header, padding and footer. */
  bare?: boolean;
  initialFocus?: 'input' | 'panel';
  className?: string;
}

function focusFirst(panel: HTMLElement, initialFocus: DialogProps['initialFocus']): void {
  let target: HTMLElement | null = null;
  if (initialFocus !== 'panel') {
    // React focuses an `autoFocus` element itself, and writes no attribute for it.
    if (panel.contains(document.activeElement)) return;
    target = panel.querySelector('[autofocus], input, textarea, select');
  }
  (target ?? panel).focus({ preventScroll: true });
}

/** The dialog without its coming and going: as long as this is rendered, it is on the screen. */
function Panel({
  open,
  onClose,
  title,
  description,
  ariaLabel,
  children,
  footer,
  size = 'md',
  placement = 'adaptive',
  dismissable = true,
  bare = false,
  initialFocus = 'input',
  className,
  opener,
  onFocus,
  onInput,
}: DialogProps & { opener: Element | null }) {
  useLanguage();
  const id = useId();
  const panel = useRef<HTMLDivElement>(null);
  const dragStart = useRef<number | null>(null);
  const [drag, setDrag] = useState(0);
  const [isDragging, setDragging] = useState(false);
  const [unsaved] = useState(() => new Set<UnsavedWork>());
  const close = () => {
    if (dismissable)
      askBefore(
        onClose,
        [...unsaved].filter((work) => work.isLost({ by: 'dismissing' })),
      );
  };
  const follow = useContext(AfterDialog);
  const latest = useRef({ close, initialFocus, follow });
  useLayoutEffect(() => {
    latest.current = { close, initialFocus, follow };
  });

  const context = useMemo(
    () => ({ isOpen: open, unsaved, dismiss: () => latest.current.close() }),
    [open, unsaved],
  );

  useBackHandler(open, close, BACK_PRIORITY);

  useEffect(() => {
    if (!open) return;
    lockBodyScroll(id);
    const findNext = latest.current.follow();
    const frame = requestAnimationFrame(() => {
      if (panel.current) focusFirst(panel.current, latest.current.initialFocus);
    });
    const onKeyDown = (event: KeyboardEvent) => {
      if (!panel.current || !isTopmostDialog(id)) return;
      if (event.key === 'Escape') latest.current.close();
      else if (event.key === 'Tab' && !event.defaultPrevented) wrapTab(event, panel.current);
      else scrollByKey(event, panel.current);
    };
    document.addEventListener('keydown', onKeyDown);
    return () => {
      document.removeEventListener('keydown', onKeyDown);
      unlockBodyScroll(id);
      cancelAnimationFrame(frame);
      const next = findNext();
      const { activeElement, body } = document;
      // Somebody may have gone on by themselves.
      if (next && activeElement !== body && !panel.current?.contains(activeElement)) return;
      const target = next ?? opener;
      if (target instanceof HTMLElement && target.isConnected) {
        target.focus({ preventScroll: true });
      }
    };
  }, [open, id, opener]);

  function endDrag() {
    if (dragStart.current === null) return;
    dragStart.current = null;
    setDragging(false);
    if (drag > DRAG_TO_CLOSE) close();
  }
  // Also when its owner asks first, and the dialog stays.
  useEffect(() => {
    if (open && !isDragging) setDrag(0);
  }, [open, isDragging]);

  const titleId = title ? `${id}-title` : undefined;
  const descriptionId = description ? `${id}-description` : undefined;
  return (
    <DialogContext value={context}>
      <div
        className="dialog-layer visual-viewport-fixed"
        data-placement={placement}
        data-closing={!open || undefined}
        // Without an opener the focus would stay on the button that has just done its work.
        inert={!open}
      >
        {/* biome-ignore lint/a11y/noStaticElementInteractions: keys have Escape and the close button */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: keys have Escape and the close button */}
        <div className="dialog-backdrop" onClick={close} />
        <div
          ref={panel}
          role="dialog"
          aria-modal="true"
          aria-labelledby={titleId}
          aria-label={title ? undefined : ariaLabel}
          aria-describedby={descriptionId}
          tabIndex={-1}
          onFocus={onFocus}
          onInput={onInput}
          className={classNames('dialog', `dialog-${size}`, className)}
          data-dragging={isDragging || undefined}
          style={drag > 0 ? { translate: `0 ${drag}px` } : undefined}
        >
          {dismissable && (
            <div
              className="dialog-handle"
              onPointerDown={(event: PointerEvent) => {
                event.currentTarget.setPointerCapture(event.pointerId);
                dragStart.current = event.clientY;
                setDragging(true);
              }}
              onPointerMove={(event) => {
                if (dragStart.current !== null) {
                  setDrag(Math.max(0, event.clientY - dragStart.current));
                }
              }}
              onPointerUp={endDrag}
              onPointerCancel={endDrag}
            />
          )}
          {bare ? (
            children
          ) : (
            <>
              {(title || description || dismissable) && (
                <div className="dialog-header">
                  <div className="dialog-heading">
                    {title && (
                      <h2 id={titleId} className="dialog-title">
                        {title}
                      </h2>
                    )}
                    {description && (
                      <p id={descriptionId} className="text-muted">
                        {description}
                      </p>
                    )}
                  </div>
                  {dismissable && (
                    <IconButton
                      label={translate('Close')}
                      size="sm"
                      variant="surface"
                      onClick={close}
                    >
                      <XIcon />
                    </IconButton>
                  )}
                </div>
              )}
              <div className="dialog-body">{children}</div>
              {footer && <div className="dialog-footer">{footer}</div>}
            </>
          )}
        </div>
      </div>
    </DialogContext>
  );
}

/** What all dialogs are made of. Those that hold more than a question are a `Modal`. */
export function Dialog(props: DialogProps) {
  const { open } = props;
  // A dialog on its way out keeps what it showed last, though its owner may have cleared that already.
  const [shown, setShown] = useState<{ props: DialogProps; opener: Element | null } | null>(null);
  if (open && shown?.props !== props) {
    setShown({ props, opener: shown?.opener ?? document.activeElement });
  }
  const isLeaving = !open && shown !== null;
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => setShown(null), EXIT_MS);
    return () => clearTimeout(timer);
  }, [isLeaving]);

  if (shown === null) return null;
  return createPortal(<Panel {...shown.props} open={open} opener={shown.opener} />, document.body);
}
