/** Every address of the app but `/`, with the names of what varies in it. */
export const appRoutes = {
  offlineChat: '/direct-connect',
  signIn: '/login',
  registration: '/register',
  chats: '/chat',
  conversation: '/chat/:dialogId',
  exploreInChats: '/chat/explore',
  explore: '/explore',
  boards: '/chat/boards/:boardId?',
  botWorkspace: '/chat/bots/:botId?',
  bot: '/chat/bots/talk/:botHandle',
  petInChats: '/chat/zubi',
  pet: '/zubi',
  settings: '/settings/:tab?',
} as const;

/** Where one of these begins, the server alone answers. */
const privatePrefixes = ['/api', '/uploads', '/socket.io'];

/** Of whoever is signed in, each with more addresses below it. */
const sections = 'chat|settings|explore';
const appShellRoute = new RegExp(
  `^/(?:(?:${sections})(?:/.*)?|(?:direct-connect|login|register)/?)$`,
);
const signedInRoute = new RegExp(`^/(?:${sections})(?:/|$)`);
/** These are left to the server by the service worker, which stores no page for them. */
const serverRoute = /^\/(?:zubi\/?)?$/;
const fontOrImage = /\.(?:woff2?|png|jpe?g|webp|gif|svg|ico)$/i;

function isPrivatePath(path: string): boolean {
  return privatePrefixes.some((prefix) => path === prefix || path.startsWith(`${prefix}/`));
}

/** Addresses that the service worker answers with the one page of the app. */
export function isAppShellPath(path: string): boolean {
  return appShellRoute.test(path);
}

/** Addresses that the server answers with it. */
export function isAppPath(path: string): boolean {
  return isAppShellPath(path) || serverRoute.test(path);
}

export function isStaticAsset(path: string): boolean {
  return !isPrivatePath(path) && (path.startsWith('/assets/') || fontOrImage.test(path));
}

/** The scripts and styles that the page of the app names, whether or not it loads them at once. */
export function shellAssets(html: string): string[] {
  const addresses = html.matchAll(/\s(?:src|href)="(\/assets\/[^"]+\.(?:js|css))"/g);
  return [...new Set(Array.from(addresses, ([, address = '']) => address))];
}

/** The same page on the other server. Session and keys stay behind, so people sign in there first. */
export function failoverAddress(origin: string, { pathname, search, hash }: URL): string {
  return origin + (signedInRoute.test(pathname) ? '/login' : pathname + search + hash);
}
