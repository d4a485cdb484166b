/*
 * Checks the rules for addresses and pushes: which kind of answer a path gets, which files a page
 * names, where a path leads on the other server, and how a push text becomes a notification and a
 * click opens an address. Each table feeds its rows through one function or a short chain of them.
 * Nothing is mocked, and the cases share no state but the constant `defaults`.
 */
import { expect, test } from 'vitest';
import {
  appRoutes,
  failoverAddress,
  isAppPath,
  isAppShellPath,
  isStaticAsset,
  shellAssets,
} from '@/contract/appRoutes';
import { callTag, clickTarget, notificationFor, parsePush } from './notifications';

test.each([
  ['/chat', 'page'],
  ['/chat/boards/1', 'page'],
  ['/settings/', 'page'],
  ['/register/', 'page'],
  ['/register/now', 'network'],
  ['/chatter', 'network'],
  ['/', 'network'],
  ['/assets/index-1.js', 'asset'],
  ['/logo.WEBP', 'asset'],
  ['/apis/map.png', 'asset'],
  ['/api/avatar.png', 'network'],
  ['/uploads/1/photo.jpg', 'network'],
  ['/socket.io/x.gif', 'network'],
  ['/sw.js', 'network'],
])('%s is answered as %s', (path, expected) => {
  // The page check comes first, as in the worker's fetch listener. An ending alone does not make
  // an asset: `/uploads/1/photo.jpg` stays with the network, while `/apis/map.png` is an asset
  // because it only resembles `/api/`.
  const kind = isAppShellPath(path) ? 'page' : isStaticAsset(path) ? 'asset' : 'network';
  expect(kind).toBe(expected);
});

test.each(Object.values(appRoutes))('the server answers %s with the app', (route) => {
  // A parameter, optional or not, becomes 7 to give a concrete path. Without the global flag only
  // the first one in a route is replaced.
  expect(isAppPath(route.replace(/:\w+\??/, '7'))).toBe(true);
});

test('stored is what the page names of its own scripts and styles', () => {
  const html = `
    <link rel="stylesheet" href="/assets/a.css"><link href="/favicon.ico">
    <script src="/assets/a.js"></script><link rel="stored" href="/assets/a.js">
    <img src="/assets/a.png"><script src="https://other.example/assets/b.js"></script>`;
  // The script is named by two tags but listed once. The icon, the image and the script of another
  // origin are left out.
  expect(shellAssets(html)).toEqual(['/assets/a.css', '/assets/a.js']);
});

test.each([
  ['/chat/12?tab=media', '/login'],
  ['/explore', '/login'],
  ['/register?from=a#b', '/register?from=a#b'],
])('%s leads to %s on the other server', (path, expected) => {
  const url = new URL(path, 'https://one.example');
  expect(failoverAddress('https://two.example', url)).toBe(`https://two.example${expected}`);
});

/**
 * The timestamp is the 5 that the test passes to `notificationFor` as the present time.
 */
const defaults = {
  body: '',
  icon: '/icon-192.png',
  badge: '/favicon-32.png',
  tag: 'osmire-message',
  renotify: false,
  requireInteraction: false,
  silent: false,
  timestamp: 5,
};

// Text that is no JSON becomes the body, but JSON that is no object, such as `[1]`, leaves it
// empty. Fields of the wrong type fall back one by one: body 7 gives '' and renotify 1 gives
// false.
test.each([
  [undefined, { title: 'Osmire', options: { ...defaults, data: { url: '/' } } }],
  ['Hello', { title: 'Osmire', options: { ...defaults, body: 'Hello', data: { url: '/' } } }],
  ['[1]', { title: 'Osmire', options: { ...defaults, data: { url: '/' } } }],
  [
    '{"title":"Sara","body":7,"renotify":1,"data":{"type":"call","callId":"7"},"tag":"call-7"}',
    {
      title: 'Sara',
      options: {
        ...defaults,
        tag: 'call-7',
        requireInteraction: true,
        vibrate: [400, 200, 400, 200, 400],
        data: { type: 'call', callId: '7' },
      },
    },
  ],
])('the push %j becomes a notification', (text, expected) => {
  const message = parsePush(text);
  expect(notificationFor(message, 5)).toEqual(expected);
  // The worker closes a ringing notification by this tag when the call is cancelled, so it must
  // equal the tag it was shown with.
  if (message.data?.type === 'call') expect(callTag(message.data)).toBe('call-7');
});

// A numeric dialogId wins over the url, and callId counts only for a call. The id `12/../../x` is
// refused, so the url of that row decides.
test.each([
  [{ type: 'call', dialogId: 12, callId: 'a b/c' }, '/chat/12?incomingCall=a%20b%2Fc'],
  [{ type: 'message', dialogId: 12, callId: 'a', url: '/settings' }, '/chat/12'],
  [{ dialogId: '12/../../x', url: '/chat/boards?b=1#c' }, '/chat/boards?b=1#c'],
  [{ dialogId: -1 }, '/chat'],
  [{ url: 'https://one.example/settings' }, '/settings'],
  [{ url: '//evil.example/chat' }, '/chat'],
  [{ url: 'javascript:alert(1)' }, '/chat'],
  [{ url: 'http://' }, '/chat'],
  [null, '/chat'],
])('a click on %j opens %s', (data, expected) => {
  expect(clickTarget(data, 'https://one.example')).toBe(expected);
});
