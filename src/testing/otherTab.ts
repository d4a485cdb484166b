type TabWindow = Window & typeof globalThis;

/** A page of its own beside the test: same storage, cookies and locks, but modules and memory apart. */
export interface OtherTab {
  window: TabWindow;
  /** `load<typeof import('@/crypto/cryptoLock')>('/src/crypto/cryptoLock.ts')` */
  load<Module>(path: string): Promise<Module>;
  /** Like closing a tab: what runs there ends in the middle. */
  close(): void;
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
    close: () => frame.remove(),
  };
}
