import { hexEncode, sha256, utf8Encode } from '@/lib/bytes';

/**
 * The certificate that a device will show when the link opens, or null unless the description names a single one.
 * Of several, browsers check one: whoever sits between two devices could name the certificates of both beside their
 * own, and each would see the code of the other.
 */
export function fingerprintOf(sdp: string): string | null {
  const named = new Set(
    [...sdp.matchAll(/^a=fingerprint(.*)$/gim)].map(([, rest = '']) => rest.trim().toUpperCase()),
  );
  const [only, ...others] = named;
  const [, digest] = /^:SHA-256\s+([\dA-F:]+)$/.exec(only ?? '') ?? [];
  return digest !== undefined && others.length === 0 ? digest.replaceAll(':', '') : null;
}

/** What people on both sides compare: nobody is between them when they see the same. */
export async function verificationCodeOf(ownSdp: string, peerSdp: string): Promise<string | null> {
  const fingerprints = [fingerprintOf(ownSdp), fingerprintOf(peerSdp)];
  if (fingerprints.includes(null)) return null;
  const digest = await sha256(utf8Encode(fingerprints.sort().join('|')));
  const digits = hexEncode(digest.subarray(0, 6)).toUpperCase();
  return digits.replace(/(.{4})(?=.)/g, '$1 ');
}
