/** An address on this server, whole; any other would tell its owner who looks, and when. */
export function ownAddress(url: string | null | undefined): string | null {
  if (!url || !URL.canParse(url, location.origin)) return null;
  const { href, origin, protocol } = new URL(url, location.origin);
  return origin === location.origin && protocol.startsWith('http') ? href : null;
}
