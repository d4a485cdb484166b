type TabWindow = Window & typeof globalThis;

/** A page of its own beside the test: same storage, cookies and locks, but modules and memory apart. */
export interface OtherTab {
  window: TabWindow;
  /** `load<typeof import('@/crypto/cryptoLock')>('/src/crypto/cryptoLock.ts')` */
  load<Module>(path: string): Promise<Module>;
  /**
   * Lets nothing more out from the next call on that would change something at `path`. That call still reaches
   * the server when it `arrives`, but its answer does not reach the page. Resolves then: time to close the tab.
   */
  cutAt(path: string, arrives: boolean): Promise<void>;
  /** Like closing a tab: what runs there ends in the middle. */
  close(): void;
}

function cutAt(window: TabWindow, path: string, arrives: boolean): Promise<void> {
  return new Promise((resolve) => {
    const send = window.fetch.bind(window);
    let isOver = false;
    window.fetch = async (input, init) => {
      if (!isOver && init?.method !== 'GET' && String(input).endsWith(path)) {
        isOver = true;
        if (arrives) await send(input, init);
        resolve();
      }
      return isOver ? new Promise<Response>(() => undefined) : send(input, init);
    };
  });
}

export function openOtherTab(): OtherTab {
  const frame = document.createElement('iframe');
  document.body.append(frame);
  const window = frame.contentWindow as TabWindow;
  // Gives the blank page this one's address, which a socket needs.
  window.document.open();
  window.document.close();
  // Vitest rewrites every dynamic import to a call of this, which it defines in its own page only.
  const wrapDynamicImport = (load: () => Promise<unknown>) => load();
  Object.assign(window, { __vitest_browser_runner__: { wrapDynamicImport } });
  return {
    window,
    // Imported by a function of that page, the modules are instances of that page.
    load: (path) => new window.Function('path', 'return import(path)')(path),
    cutAt: (path, arrives) => cutAt(window, path, arrives),
    close: () => frame.remove(),
  };
}
