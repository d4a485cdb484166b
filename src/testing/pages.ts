import type { CurrentUser } from '@/account/currentUser';
import type { Page } from './page';

/** A request that changes something on the server, and whether the server gets to answer it. */
export interface Cut {
  path: string;
  answered: boolean;
}

const frames = new Set<HTMLIFrameElement>();

/** A page of the app without its screens, in this browser's storage and session. */
export async function openPage(user: CurrentUser): Promise<Page> {
  const frame = document.createElement('iframe');
  frame.src = '/src/testing/page.html';
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve));
  document.body.append(frame);
  frames.add(frame);
  await loaded;
  const { page } = frame.contentWindow as unknown as { page: Page };
  page.signIn(user);
  return page;
}

/** As when the browser is killed: what was under way never ends, and its locks are free. */
export function closePages(): void {
  for (const frame of frames) frame.remove();
  frames.clear();
}

/** What a person has who opens the app on another device: the account, and nothing of this browser. */
export async function moveToNewDevice(): Promise<void> {
  closePages();
  localStorage.clear();
  const databases = await indexedDB.databases();
  await Promise.all(
    databases.map(
      ({ name }) =>
        new Promise<void>((resolve, reject) => {
          const request = indexedDB.deleteDatabase(name ?? '');
          request.onsuccess = () => resolve();
          request.onerror = () => reject(request.error);
        }),
    ),
  );
}
