const linkSchemes = new Set(['https:', 'http:', 'mailto:', 'tel:']);
const imageSchemes = new Set(['https:', 'http:']);

/** The absolute form of an address that somebody else wrote, or nothing when it must not be opened. */
export function safeUrl(address: string, isImage = false): string | undefined {
  if (!URL.canParse(address, location.origin)) return undefined;
  const { protocol, href } = new URL(address, location.origin);
  return (isImage ? imageSchemes : linkSchemes).has(protocol) ? href : undefined;
}
