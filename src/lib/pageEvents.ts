/**
 * What distant parts of the page tell each other, with what comes along. They are events of `window`, since the
 * Android shell takes part.
 */
interface PageEvents {
  /** After every sign-in, for a shell that registers its device for push messages by itself. No page listens. */
  'osmire:register-push': null;
  /**
   * The account has other keys, a contact's new security code was accepted, or the account has left: whoever keeps
   * something that was decrypted or derived before drops it.
   */
  'osmire:e2ee-epoch-changed': null;
  /** Keys of groups have arrived: messages that waited for one are tried again. */
  'osmire:group-sender-keys-changed': null;
  /** The ids of edited messages, whose stored texts are outdated or new. */
  'osmire:messages-edited': number[];
  /** Messages were deleted that the assistant's memory may have been made of. */
  'osmire:memory-graph-invalidated': null;
  /** The ids of posts that are gone. */
  'osmire:explore-purged': string[];
  /** The own profile, settings or keys may have been changed on another device. */
  'osmire:own-account-changed': null;
  /** The page is connected, for the first time or again: what could not be loaded without is tried once more. */
  'osmire:connected': null;
  /** A name without its @ was pressed. */
  'osmire:open-mention': { handle: string };
  'osmire:open-new-chat': null;
  'osmire:open-global-search': null;
  /** A call rings, or a room is entered: recorded voices fall silent, and recordings end. */
  'osmire:call-begins': null;
  /** Something was done that the pet's game may count. */
  'osmire:zubi-activity': { type: 'story' | 'explore' } | { type: 'chat'; id: string };
  /** What the pet's game keeps has changed in this tab. */
  'osmire:zubi-progress': null;
  /** Whether the page will take a back action. */
  'osmire:back-state': { canGoBack: boolean };
  /** Push was switched on or off in the Android shell. */
  'osmire:native-push-state': null;
  /** From the Android shell: it has another push token. */
  'osmire:native-push-token': null;
}

type Detail<Name extends keyof PageEvents> = PageEvents[Name] extends null
  ? []
  : [detail: PageEvents[Name]];

export function sendPageEvent<Name extends keyof PageEvents>(
  name: Name,
  ...[detail]: Detail<Name>
) {
  globalThis.dispatchEvent(new CustomEvent(name, { detail }));
}

/** Runs with every event of this name, until the signal or until the returned function is called. */
export function onPageEvent<Name extends keyof PageEvents>(
  name: Name,
  run: (detail: PageEvents[Name]) => unknown,
  signal?: AbortSignal,
): () => void {
  const listener = (event: Event) => run((event as CustomEvent<PageEvents[Name]>).detail);
  globalThis.addEventListener(name, listener, { signal });
  return () => globalThis.removeEventListener(name, listener);
}
