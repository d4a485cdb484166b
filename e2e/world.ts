import { randomUUID } from 'node:crypto';
import { test as base } from '@playwright/test';
import type { TestConversation, TestMessages } from '../server/areas/messages/testRoutes.ts';
import type { TestAccount } from '../server/control.ts';
import type { StreamScript } from '../server/eventStream.ts';
import type { Fault } from '../server/faults.ts';
import { AI_CONSENT_VERSION } from '../src/contract/aiConsent.ts';

export { expect } from '@playwright/test';

export interface ServerControl {
  /** Adds an account that has agreed to AI, and gives its id; nobody is signed in by that. */
  addAccount: (account: TestAccount) => Promise<number>;
  /** The code that the server would have mailed. */
  lastEmailCode: (email: string) => Promise<string>;
  breakOn: (fault: Fault) => Promise<void>;
  /** Whether something that `breakOn` prepared has not been asked for yet. */
  isBreakWaiting: () => Promise<boolean>;
  /** What all clients have asked for since the last call: method and route, each once. */
  recordRequests: () => Promise<string[]>;
  /** Takes the fields of these names out of everything that the server sends. */
  withhold: (...fields: string[]) => Promise<void>;
  /** Ends everything that `breakOn` and `withhold` began. */
  mend: () => Promise<void>;
  /** Ends every live connection, as a lost network does. */
  dropSockets: () => Promise<void>;
  /** A direct conversation, group or channel of these accounts; gives its id. */
  addConversation: (conversation: TestConversation) => Promise<number>;
  addMessages: (messages: TestMessages) => Promise<void>;
  moveClock: (milliseconds: number) => Promise<void>;
  /** Keeps this world as the one of `npm start -- --mode sample`. */
  writeSampleTo: (folder: string) => Promise<void>;
  /** The next answer of AI is exactly this. */
  scriptAnswer: (script: StreamScript) => Promise<void>;
}

interface Worlds {
  world: string;
  server: ServerControl;
}

/** Each test talks to a server of its own, which knows nobody yet. */
export const test = base.extend<Worlds>({
  // biome-ignore lint/correctness/noEmptyPattern: the test runner reads the names from this pattern
  world: async ({}, use) => use(randomUUID()),

  context: async ({ context, world, baseURL }, use) => {
    await context.addCookies([{ name: 'osmire_world', value: world, url: baseURL }]);
    await use(context);
  },

  server: async ({ playwright, world, baseURL }, use) => {
    // Apart from the browser, whose session it must not touch.
    const request = await playwright.request.newContext({
      baseURL,
      extraHTTPHeaders: { Cookie: `osmire_world=${world}; csrf_token=e2e`, 'X-CSRF-Token': 'e2e' },
    });
    let last: Promise<unknown> = Promise.resolve();
    // One at a time: of fifty at once, some wait until an idle connection is given up, five seconds each time.
    const control = <Answer = { code?: string }>(data: object, route = ''): Promise<Answer> => {
      const answer = last.then(async () =>
        (await request.post(`/api/_control${route}`, { data })).json(),
      );
      last = answer.catch(() => undefined);
      return answer;
    };
    await use({
      addAccount: async (account) => {
        const agreed = { aiConsentVersion: AI_CONSENT_VERSION, ...account };
        return (await control<{ user: { id: number } }>({ account: agreed })).user.id;
      },
      lastEmailCode: async (email) => {
        // The page may still be asking for it.
        for (;;) {
          const { code } = await control({ codeFor: email });
          if (code) return code;
          await new Promise((resolve) => setTimeout(resolve, 50));
        }
      },
      breakOn: async (fault) => void (await control({ fault })),
      isBreakWaiting: async () =>
        (await control<{ areFaultsWaiting: boolean }>({})).areFaultsWaiting,
      recordRequests: async () => (await control<{ asked: string[] }>({ record: true })).asked,
      withhold: async (...fields) => void (await control({ strip: fields })),
      mend: async () => void (await control({ clear: true })),
      dropSockets: async () => void (await control({ dropSockets: true })),
      addConversation: async (conversation) =>
        (await control<{ dialogId: number }>(conversation, '/conversation')).dialogId,
      addMessages: async (messages) => void (await control(messages, '/messages')),
      moveClock: async (milliseconds) => void (await control({ moveClock: milliseconds })),
      writeSampleTo: async (folder) => void (await control({ writeSampleTo: folder })),
      scriptAnswer: async (script) => void (await control(script, '/answer-stream')),
    });
    await request.dispose();
  },
});
