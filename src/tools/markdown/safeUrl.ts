const linkSchemes = new Set(['https:', 'http:', 'mailto:', 'tel:']);
const imageSchemes = new Set(['https:', 'http:']);

/** The absolute form of an address that somebody else wrote, or nothing when it must not be opened. */
export function safeUrl(address: string, isImage = false): string | undefined {
  const url = URL.parse(address, location.origin);
  return url && (isImage ? imageSchemes : linkSchemes).has(url.protocol) ? url.href : undefined;
}
