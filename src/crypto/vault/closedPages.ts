import { safeStorage } from '@/lib/storage';
import { currentSession, isSignedIn } from '@/session/session';
import { closingLines } from '@/storage/closingLines';

const closingCipher = () => import('./closingCipher');

interface Written<Value> {
  /** What is not in the vault yet; null when all is. */
  unwritten: () => Value | null;
  /** Called once this page has left it to the others. */
  onLeft?: (userId: number, value: Value) => void;
  /** What fails is kept, and tried again with the next `take`. */
  store: (userId: number, value: Value) => Promise<void>;
  /** Called when another page has closed, instead of `take`. */
  onClosed?: (userId: number) => void;
}

/** Keeps what somebody writes in the moment in which the page closes: the next page stores it. */
export function closedPages<Value>(
  name: string,
  { unwritten, onLeft, store, onClosed }: Written<Value>,
) {
  const entryOf = (userId: number) => `osmire.closing-${name}.${userId}`;
  const linesOf = (userId: number) => closingLines(entryOf(userId));
  let writer: { userId: number; seal?: (value: unknown) => string } | null = null;
  let ownLine: string | undefined;
  let staysOpen = Promise.resolve();
  let reopen: () => void = () => undefined;

  window.addEventListener('pagehide', () => {
    if (writer === null || !isSignedIn(writer.userId)) return;
    const value = unwritten();
    if (value === null || !writer.seal) return;
    ownLine = writer.seal(value);
    if (!linesOf(writer.userId).add(ownLine)) return;
    onLeft?.(writer.userId, value);
    staysOpen = new Promise((resolve) => {
      reopen = resolve;
    });
  });
  window.addEventListener('pageshow', ({ persisted }) => {
    if (!persisted) return;
    // The page goes on after all, and writes it itself.
    reopen();
    if (writer !== null) linesOf(writer.userId).forget([ownLine]);
  });

  async function takeLines(userId: number): Promise<void> {
    if (linesOf(userId).read().length === 0) return;
    const { closingCipher: cipherOf, takeClosingLines } = await closingCipher();
    // Of two tabs that open at once, the slower one would bring back what the other has sent by then.
    await navigator.locks.request(entryOf(userId), async () => {
      const lines = linesOf(userId).read();
      const { open } = await cipherOf(userId);
      const kept = await takeClosingLines(userId, name, lines, async (line) => {
        const value = open(line) as Value;
        return store(userId, value).then(
          () => true,
          () => false,
        );
      });
      linesOf(userId).forget(lines.filter((line) => !kept.includes(line)));
    });
  }

  // All else can be read and written, whatever comes of it.
  const take = (userId: number) => takeLines(userId).catch(() => undefined);

  // Whoever goes on in this tab may have sent those words before the next page looks for them.
  window.addEventListener('storage', ({ key, newValue }) => {
    const userId = currentSession()?.userId;
    if (userId === undefined || key !== entryOf(userId) || newValue === null) return;
    if (onClosed) onClosed(userId);
    else void take(userId);
  });

  return {
    /** From now on somebody may write, and the page may close at any letter. */
    async expect(): Promise<void> {
      const userId = currentSession()?.userId;
      if (userId === undefined || writer?.userId === userId) return;
      const own: typeof writer = { userId };
      writer = own;
      try {
        own.seal = (await (await closingCipher()).closingCipher(userId)).seal;
      } catch {
        // Whoever writes next tries again.
        if (writer === own) writer = null;
      }
    },
    /** Brings what closed pages have left to its place. */
    take,
    forget(userId: number): void {
      if (writer?.userId === userId) writer = null;
      safeStorage.remove(entryOf(userId));
    },
    /**
     * A page that is being closed runs on for a moment. What must not go on here as well, once it is left to the others,
     * waits for this.
     */
    whileOpen: () => staysOpen,
    /** For whoever comes in: they are in no page that is being closed. */
    reopen: () => reopen(),
  };
}
