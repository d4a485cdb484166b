/*
 * Reads the query with which the human check page was opened and builds the link that carries the
 * token back. readRequest checks state and platform, and for the web also the return address;
 * handBackLink then relies on that checked request and tests nothing itself. Failures are thrown
 * as HumanCheckError, whose message is meant for the screen.
 */
import { CodedError } from '@/lib/codedError';
/** A message that this page shows as it is. */
export class HumanCheckError extends CodedError<
  'WRONG_ENTRANCE' | 'WRONG_RETURN_ADDRESS' | 'NO_OPTIONS' | 'NOT_AVAILABLE'
> {
  override readonly name = 'HumanCheckError';
}

/** Who may get the token, besides the app on the same origin. */
export interface ReturnHosts {
  ownOrigin: string;
  tunnelDomains: readonly string[];
  localOrigin: string;
}

interface HumanCheckRequest {
  state: string;
  /** Null: the Android app, reached by a deep link. */
  returnAddress: string | null;
}

function isAcceptedOrigin({ protocol, port, origin, hostname }: URL, hosts: ReturnHosts): boolean {
  // The port is empty for the default 443 too. A tunnel domain admits its subdomains, not itself;
  // an empty entry is skipped because it would leave just a dot to match, and a host name such as
  // "a.b." ends in one.
  if (protocol === 'https:' && port === '') {
    return (
      origin === hosts.ownOrigin ||
      hosts.tunnelDomains.some((domain) => domain !== '' && hostname.endsWith(`.${domain}`))
    );
  }
  return (
    origin === hosts.localOrigin &&
    protocol === 'http:' &&
    port === '8082' &&
    /^(localhost|127\.0\.0\.1|\[::1\])$/.test(hostname)
  );
}

function readReturnAddress(text: string | null, hosts: ReturnHosts): string {
  // Null for text that is no absolute URL. The comparison below then sets undefined against
  // "undefined/register", which differ, so this case is refused as well.
  const url = text === null ? null : URL.parse(text);
  // Equal only when there is no user name, password, query or fragment.
  if (url?.href !== `${url?.origin}/register` || !isAcceptedOrigin(url, hosts)) {
    throw new HumanCheckError(
      'The account creation return address is invalid.',
      'WRONG_RETURN_ADDRESS',
    );
  }
  return url.href;
}

export function readRequest(query: URLSearchParams, hosts: ReturnHosts): HumanCheckRequest {
  const state = query.get('state') ?? '';
  const platform = query.get('platform');
  if (!/^[0-9a-f]{64}$/.test(state) || (platform !== 'native' && platform !== 'web')) {
    throw new HumanCheckError(
      'Open this page from Osmire’s account creation screen.',
      'WRONG_ENTRANCE',
    );
  }
  return {
    state,
    returnAddress: platform === 'web' ? readReturnAddress(query.get('return_url'), hosts) : null,
  };
}

export function isValidToken(token: unknown): token is string {
  // The u flag is needed for \p{Cc} and makes the limit count code points, not UTF-16 units.
  return typeof token === 'string' && /^[^\s\p{Cc}]{1,2048}$/u.test(token);
}

/**
 * The two ways use different parameter names: the deep link has verification_state, the web
 * fragment has state and a signup_verification mark. URLSearchParams encodes the token in both.
 */
export function handBackLink({ state, returnAddress }: HumanCheckRequest, token: string): string {
  if (returnAddress === null) {
    const query = new URLSearchParams({ verification_state: state, token });
    return `osmire://auth/signup-verification?${query}`;
  }
  return `${returnAddress}#${new URLSearchParams({ state, token, signup_verification: '1' })}`;
}
