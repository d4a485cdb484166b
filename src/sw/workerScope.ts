/**
 * The part of a service worker's surroundings that the worker uses. TypeScript's own types of it cannot
 * stand beside those of a page.
 */
export interface WorkerScope {
  location: Location;
  registration: ServiceWorkerRegistration;
  clients: Clients;
  skipWaiting: () => Promise<void>;
  /**
   * The name picks the event type, so a listener for 'push' receives a PushEvent without a cast.
   */
  addEventListener: <Name extends keyof WorkerEvents>(
    name: Name,
    listener: (event: WorkerEvents[Name]) => void,
  ) => void;
}

interface WorkerEvents {
  install: ExtendableEvent;
  activate: ExtendableEvent;
  message: MessageEvent & ExtendableEvent;
  fetch: FetchEvent;
  push: PushEvent;
  notificationclick: NotificationEvent;
}

interface ExtendableEvent extends Event {
  /**
   * The browser may stop the worker once its events are handled; work passed here keeps it running
   * until the promise settles.
   */
  waitUntil: (work: Promise<unknown>) => void;
}

export interface FetchEvent extends ExtendableEvent {
  request: Request;
  /**
   * Undefined unless navigation preload is on, which the worker requests when it activates.
   */
  preloadResponse: Promise<Response | undefined>;
  /**
   * Must be called before the listener returns; otherwise the browser handles the request itself.
   */
  respondWith: (response: Promise<Response>) => void;
}

interface PushEvent extends ExtendableEvent {
  /**
   * Null for a push without a payload; `parsePush` then gets undefined.
   */
  data: { text: () => string } | null;
}

interface NotificationEvent extends ExtendableEvent {
  notification: Notification;
}

interface Clients {
  claim: () => Promise<void>;
  matchAll: (options: { type: 'window'; includeUncontrolled: true }) => Promise<WindowClient[]>;
  openWindow: (url: string) => Promise<WindowClient | null>;
}

export interface WindowClient {
  id: string;
  url: string;
  visibilityState: DocumentVisibilityState;
  focus: () => Promise<WindowClient>;
  navigate: (url: string) => Promise<WindowClient | null>;
  postMessage: (message: unknown, transfer?: Transferable[]) => void;
}
