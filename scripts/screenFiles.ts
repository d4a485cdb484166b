import { fileURLToPath } from 'node:url';
import type { Rolldown } from 'vite';

const source = fileURLToPath(new URL('../src/', import.meta.url));

// What react-query and the icons offer is more than these screens use: the bundler brings the part that they do.
const isOffer = (id: string) => /node_modules|\/src\/ui\/icons\.ts$/.test(id);

/** All that has to be there before these files can run. */
function modulesBehind(context: Rolldown.ChunkingContext, ...files: string[]): ReadonlySet<string> {
  const found = new Set<string>();
  const add = (id: string) => {
    if (found.has(id) || isOffer(id)) return;
    const module = context.getModuleInfo(id);
    if (module === null) throw new Error(`${id} is not in the app: name what has taken its place.`);
    found.add(id);
    module.importedIds.forEach(add);
  };
  for (const file of files) add(source + file);
  return found;
}

function screensOf(context: Rolldown.ChunkingContext) {
  return {
    start: modulesBehind(context, 'app/start/main.tsx'),
    signIn: modulesBehind(
      context,
      'account/sign-in/LoginPage.tsx',
      'account/registration/RegisterPage.tsx',
    ),
    chats: modulesBehind(context, 'app/shell/AuthedShell.tsx', 'chat-list/ChatLayout.tsx'),
    conversation: modulesBehind(context, 'conversation/screen/ChatView.tsx'),
    keys: modulesBehind(context, 'crypto/identity/keyService.ts'),
    humanCheck: modulesBehind(context, 'account/human-check/page/page.ts'),
  };
}

type Screens = ReturnType<typeof screensOf>;

const known = new WeakMap<Rolldown.ChunkingContext, Screens>();

/** A group of the modules that `isIn` chooses. */
function group(
  name: string,
  isIn: (id: string, screens: Screens) => boolean,
): Rolldown.CodeSplittingGroup {
  return {
    debugName: name,
    name: (id, context) => {
      const screens = known.get(context) ?? screensOf(context);
      known.set(context, screens);
      return isIn(id, screens) ? name : null;
    },
  };
}

/**
 * The files in which the first screens travel. Left to itself, the bundler makes one of whatever a different set of
 * screens shares: a hundred until a conversation can be read, most of them smaller than the words that join them.
 */
export const screenFiles: Rolldown.CodeSplittingGroup[] = [
  // The human check is a page of its own: a file that it shares with the app may not start the app there.
  { ...group('pages', (id, { humanCheck }) => humanCheck.has(id)), minShareCount: 2 },
  group(
    'start',
    (id, { start, signIn, chats, conversation }) =>
      (start.has(id) && !id.endsWith('/app/start/main.tsx')) ||
      (signIn.has(id) && (chats.has(id) || conversation.has(id))),
  ),
  // The keys come with the list: it would wait for all that conversations share.
  group(
    'chats',
    (id, { chats, conversation, keys }) => chats.has(id) || (conversation.has(id) && keys.has(id)),
  ),
  // What no other screen uses stays with the conversation itself.
  { ...group('messages', (id, { conversation }) => conversation.has(id)), minShareCount: 2 },
];
