/*
 * Checks which requests the human check page accepts and how the token travels back. The helpers
 * read and web build a query around one valid state, so a case shows only what it changes. Most
 * cases concern the return address, since whoever owns it receives the token.
 */
import { describe, expect, test } from 'vitest';
import { handBackLink, isValidToken, type ReturnHosts, readRequest } from './handBack';

/**
 * Sixteen hex digits four times over make the 64 that readRequest demands.
 */
const state = '0123456789abcdef'.repeat(4);
const hosts: ReturnHosts = {
  ownOrigin: 'https://chat.example',
  tunnelDomains: ['tunnel.example'],
  localOrigin: 'http://localhost:8082',
};
/**
 * As in a build without development hosts: no tunnel domains and an empty local origin.
 */
const noHosts: ReturnHosts = {
  ownOrigin: 'https://chat.example',
  tunnelDomains: [],
  localOrigin: '',
};

const read = (query: Record<string, string>, allowed = hosts) =>
  readRequest(new URLSearchParams(query), allowed);
/**
 * Without a second argument, undefined is passed on and read falls back to hosts.
 */
const web = (return_url: string, allowed?: ReturnHosts) =>
  read({ state, platform: 'web', return_url }, allowed);

// In turn: capital hex digits, 63 digits instead of 64, an unknown platform, and no state at all.
test.each([
  { state: state.toUpperCase(), platform: 'native' },
  { state: state.slice(1), platform: 'native' },
  { state, platform: 'desktop' },
  { platform: 'native' },
])('opened from elsewhere: %o', (query) => {
  expect(() => read(query as Record<string, string>)).toThrow(
    'Open this page from Osmire’s account creation screen.',
  );
});

describe('the address that gets the token', () => {
  test.each([
    'https://chat.example/register',
    'https://mina.tunnel.example/register',
    'http://localhost:8082/register',
  ])('%s is accepted', (address) => {
    // The address must come back unchanged, because the token is appended to exactly this string.
    expect(web(address).returnAddress).toBe(address);
  });

  // These are near misses of the accepted addresses. For example, eviltunnel.example ends in
  // tunnel.example but lacks the dot before it, and a bare question mark leaves the query empty
  // yet still shows in the href.
  test.each([
    'https://evil.example/register',
    'https://chat.example.evil.example/register',
    'https://eviltunnel.example/register',
    'https://tunnel.example.evil.example/register',
    'https://chat.example:8443/register',
    'http://chat.example/register',
    'http://localhost:8083/register',
    'http://evil.example:8082/register',
    'https://chat.example/login',
    'https://chat.example/register/',
    'https://chat.example/register?next=1',
    'https://chat.example/register?',
    'https://chat.example/register#x',
    'https://mina@chat.example/register',
    'javascript:alert(1)',
    'register',
    '',
  ])('%s is refused', (address) => {
    expect(() => web(address)).toThrow('The account creation return address is invalid.');
  });

  test('is the own origin alone where no development hosts are set', () => {
    expect(() => web('https://a.b./register', noHosts)).toThrow();
    expect(() => web('http://localhost:8082/register', noHosts)).toThrow();
    expect(web('https://chat.example/register', noHosts).state).toBe(state);
  });
});

test('a token is up to 2048 characters without white space', () => {
  expect([isValidToken('a'.repeat(2048)), isValidToken('0.a-b_c')]).toEqual([true, true]);
  // One character too many, white space, control characters and values that are no strings. The
  // bell character is not white space, so it needs the pattern's separate class for control
  // characters.
  for (const token of ['', 'a'.repeat(2049), 'a b', 'a\u0007', 'a\n', null, 7]) {
    expect(isValidToken(token)).toBe(false);
  }
});

test('the token goes back in a deep link or in a fragment, which no server sees', () => {
  // The plus has to become %2B: a reader of form-encoded parameters would turn a bare one into a
  // space.
  expect(handBackLink({ state, returnAddress: null }, 'a+b')).toBe(
    `osmire://auth/signup-verification?verification_state=${state}&token=a%2Bb`,
  );
  expect(handBackLink({ state, returnAddress: 'https://chat.example/register' }, 'a+b')).toBe(
    `https://chat.example/register#state=${state}&token=a%2Bb&signup_verification=1`,
  );
});
