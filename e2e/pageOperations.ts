import type { Page } from '@playwright/test';

type Operations = typeof import('../src/testing/pageOperations.ts');

/** The operations of `src/testing/pageOperations.ts`, carried out in the page. */
export type RemoteOperations = {
  [Name in keyof Operations]: (
    ...values: Parameters<Operations[Name]>
  ) => Promise<Awaited<ReturnType<Operations[Name]>>>;
};

declare global {
  interface Window {
    pageOperations: () => Promise<Operations>;
  }
}

/** What no screen does. Everything else is done with the buttons of the app. */
export function operationsIn(page: Page): RemoteOperations {
  return new Proxy({} as RemoteOperations, {
    get:
      (_, name: keyof Operations) =>
      (...values: unknown[]) =>
        page.evaluate(
          async ([operation, given]) => {
            const operations = await window.pageOperations();
            return (operations[operation] as (...values: unknown[]) => unknown)(...given);
          },
          [name, values] as const,
        ),
  });
}
