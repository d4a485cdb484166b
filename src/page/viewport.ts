/**
 * Measures which part of the page can be seen, tells a keyboard from other changes of height, and
 * publishes both on the root element. Events ask for a measurement, at most one per frame, and
 * those that start an animation ask for a second one later. Each measurement compares the visible
 * height with the one remembered from when the keyboard was closed, and takes the focused element
 * into account. This memory belongs to one installation, so end it with the function it returned
 * before installing another.
 */
export interface ViewportRect {
  left: number;
  top: number;
  width: number;
  height: number;
}

/**
 * Types that are not listed count as text entry.
 */
const inputTypesWithoutText = new Set([
  'button',
  'checkbox',
  'color',
  'file',
  'hidden',
  'radio',
  'range',
  'reset',
  'submit',
]);

/** Smaller differences come from browser bars, not from a keyboard. */
const SMALLEST_KEYBOARD = 80;
const SETTLE_MS = 700;

export function isTextEntryElement(element: Element | null): boolean {
  if (element instanceof HTMLInputElement) {
    return !element.disabled && !element.readOnly && !inputTypesWithoutText.has(element.type);
  }
  if (element instanceof HTMLTextAreaElement || element instanceof HTMLSelectElement) {
    return !element.disabled;
  }
  return element instanceof HTMLElement && element.isContentEditable;
}

export function isIOSDevice(): boolean {
  return (
    /iPad|iPhone|iPod/.test(navigator.userAgent) ||
    // iPads present themselves as Macs, which have no touch screen.
    (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1)
  );
}

function resetDocumentScroll(): void {
  if (window.scrollX !== 0 || window.scrollY !== 0) {
    // `instant` overrules a smooth `scroll-behavior` in the styles, which would animate the jump.
    window.scrollTo({ left: 0, top: 0, behavior: 'instant' });
  }
  const scroller = document.scrollingElement;
  if (scroller && (scroller.scrollTop !== 0 || scroller.scrollLeft !== 0)) {
    scroller.scrollTop = 0;
    scroller.scrollLeft = 0;
  }
}

/** How far the platform pushed the layout up beyond the scroll position, to show a focused field. */
function documentShift(scrollY: number): number {
  if (scrollY === 0) return 0;
  const rootTop = document.documentElement.getBoundingClientRect().top;
  const bodyTop = document.body?.getBoundingClientRect().top ?? rootTop;
  // Scrolling by 100 alone puts the top at -100, which gives 0. A top of -160 leaves a shift of
  // 60.
  return Math.max(0, -(Math.min(rootTop, bodyTop) + scrollY));
}

/** The part of the page that can be seen, without the keyboard, against the layout viewport. */
export function visualViewportRect(): ViewportRect {
  const viewport = window.visualViewport;
  if (!viewport) return { left: 0, top: 0, width: window.innerWidth, height: window.innerHeight };
  const scrollY = window.scrollY || document.scrollingElement?.scrollTop || 0;
  // These are measures of the same shift, so the largest counts; a sum would count it more than
  // once.
  const top = Math.max(
    0,
    viewport.offsetTop,
    Math.max(0, viewport.pageTop - scrollY),
    documentShift(scrollY),
  );
  return { left: viewport.offsetLeft, top, width: viewport.width, height: viewport.height };
}

const installedModes = ['(display-mode: fullscreen)', '(display-mode: standalone)'];

export function isStandalone(): boolean {
  return (
    installedModes.some((query) => matchMedia(query).matches) ||
    (navigator as Navigator & { standalone?: boolean }).standalone === true
  );
}

/** Publishes the visible area and the keyboard as variables and attributes of the root element. */
export function installViewportTracker(): () => void {
  const root = document.documentElement;
  const isIOS = isIOSDevice();
  root.dataset.ios = isIOS ? 'on' : 'off';

  /** The visible height last seen with the keyboard closed; 0 when there is none. */
  let baseline = 0;
  let lastWidth = window.innerWidth;
  let isKeyboardOpen = false;
  // The values last published, so that a measurement without change leaves the styles alone.
  let written = '';
  let writtenFullHeight = 0;
  let frame = 0;
  let settleTimer: ReturnType<typeof setTimeout> | undefined;

  function measure(): void {
    const standalone = isStandalone();
    const isTyping = isTextEntryElement(document.activeElement);
    root.dataset.standalone = standalone ? 'on' : 'off';
    root.dataset.textEntry = isTyping ? 'focused' : 'blurred';
    // Zooming in makes the visible area smaller just as a keyboard does. The earlier sizes and the
    // baseline stand until the scale is back within 0.02 of 1.
    if (Math.abs((window.visualViewport?.scale ?? 1) - 1) > 0.02) return;

    const rect = visualViewportRect();
    // Heights from before a change of width, such as a rotation, say nothing about the keyboard
    // now.
    if (Math.abs(window.innerWidth - lastWidth) > 1) {
      baseline = 0;
      lastWidth = window.innerWidth;
    }
    const visible = Math.round(rect.height);
    const largest = Math.max(visible, window.innerHeight);
    // With a baseline of 800 and 500 visible, the inset is 300, even where the window itself has
    // shrunk to 500 and the last term gives 0. Where the window keeps its height, the last term
    // finds the keyboard without a baseline.
    const inset = Math.max(
      0,
      (baseline || largest) - visible,
      window.innerHeight - visible - rect.top,
    );
    // Focus is needed for opening, not for staying open: the keyboard counts as open until the
    // inset is down to 80 or less.
    const isOpen = inset > SMALLEST_KEYBOARD && (isTyping || isKeyboardOpen);
    // An installed app on iOS reports a visible height without the area behind the home indicator.
    const fillsScreen = isIOS && standalone && !isOpen;
    const height = fillsScreen ? largest : visible;
    const top = fillsScreen ? 0 : Math.round(rect.top);
    const keyboard = isOpen ? Math.round(inset) : 0;

    const next = `${height} ${top} ${keyboard} ${isOpen}`;
    if (next !== written) {
      written = next;
      root.style.setProperty('--osmire-viewport-height', `${height}px`);
      root.style.setProperty('--osmire-viewport-top', `${top}px`);
      root.style.setProperty('--osmire-keyboard-height', `${keyboard}px`);
      root.dataset.keyboard = isOpen ? 'open' : 'closed';
    }
    // Only after the inset is worked out, and only while closed. Taking over the height above an
    // open keyboard would make the next inset 0 and report it closed.
    if (!isOpen) baseline = visible;
    isKeyboardOpen = isOpen;

    // The window may shrink with the keyboard; the baseline keeps the full height from following.
    const fullHeight = isOpen ? Math.max(baseline, largest) : largest;
    if (fullHeight !== writtenFullHeight) {
      writtenFullHeight = fullHeight;
      root.style.setProperty('--osmire-full-viewport-height', `${fullHeight}px`);
    }
  }

  function measureSoon(): void {
    if (frame !== 0) return;
    frame = requestAnimationFrame(() => {
      // Cleared first, so that an event from now on can request the next frame.
      frame = 0;
      measure();
    });
  }

  /** Measures now and once more when keyboard and rotation animations are over. */
  function settle(): void {
    measureSoon();
    clearTimeout(settleTimer);
    settleTimer = setTimeout(measureSoon, SETTLE_MS);
  }

  const listening = new AbortController();
  function listen(target: EventTarget | null, names: string[], listener: (event: Event) => void) {
    for (const name of names) {
      target?.addEventListener(name, listener, { passive: true, signal: listening.signal });
    }
  }

  // At once rather than in a frame, so that the values are there when the installation returns.
  measure();
  listen(window, ['resize'], measureSoon);
  listen(window.visualViewport, ['resize', 'scroll'], measureSoon);
  listen(document, ['focusin'], (event) => {
    // The height just before the keyboard comes up is what to compare with. It may only raise the
    // baseline, as the area could be shrinking already.
    if (!isKeyboardOpen && isTextEntryElement(event.target as Element)) {
      baseline = Math.max(baseline, Math.round(visualViewportRect().height));
    }
    settle();
  });
  listen(document, ['focusout'], settle);
  listen(window, ['orientationchange'], () => {
    baseline = 0;
    isKeyboardOpen = false;
    settle();
  });
  listen(window, ['pageshow'], (event) => {
    // Only a page brought back from the browser's back/forward cache; a fresh load has been
    // measured on installation.
    if (!(event as PageTransitionEvent).persisted) return;
    resetDocumentScroll();
    settle();
  });
  listen(document, ['visibilitychange'], () => {
    if (document.visibilityState === 'visible') settle();
  });
  for (const query of installedModes) listen(matchMedia(query), ['change'], settle);

  // Ends listeners, frame and timer together, so nothing is measured afterwards. What was
  // published stays on the root element.
  return () => {
    listening.abort();
    cancelAnimationFrame(frame);
    clearTimeout(settleTimer);
  };
}
