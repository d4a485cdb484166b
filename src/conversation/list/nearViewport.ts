/** How far around the visible part content is drawn: enough for a quick scroll to meet no empty place. */
const MARGIN = 1200;

type EntryHandler = (entry: IntersectionObserverEntry) => void;

interface ZoneObserver {
  observer: IntersectionObserver;
  handlers: Map<Element, EntryHandler>;
}

/** One for each scrolling container; null stands for the page itself. */
const zones = new Map<Element | null, ZoneObserver>();

function openZone(container: Element | null): ZoneObserver {
  const handlers = new Map<Element, EntryHandler>();
  const observer = new IntersectionObserver(
    (entries) => {
      for (const entry of entries) handlers.get(entry.target)?.(entry);
    },
    { root: container, rootMargin: `${MARGIN}px 0px` },
  );
  const zone = { observer, handlers };
  zones.set(container, zone);
  return zone;
}

/** Tells when an element comes near the visible part of its list, and when it leaves. Answers how to stop. */
export function observeNearViewport(element: Element, handle: EntryHandler): () => void {
  const container = element.closest('[data-chat-scroll]');
  const zone = zones.get(container) ?? openZone(container);
  zone.handlers.set(element, handle);
  zone.observer.observe(element);
  return () => {
    zone.handlers.delete(element);
    zone.observer.unobserve(element);
    if (zone.handlers.size > 0) return;
    zone.observer.disconnect();
    zones.delete(container);
  };
}
