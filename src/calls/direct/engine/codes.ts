import { type Bytes, base64Decode, base64Encode, utf8DecodeStrict, utf8Encode } from '@/lib/bytes';
import { DirectConnectError } from './directConnectError';

/*
 * A code carries a complete session description by hand from one device to the other: Base64 of a JSON object.
 */

const VERSION = 2;
export const MAX_CODE = 512_000;
const MAX_SDP = 256_000;
/** The description, and some room for the members around it. */
const MAX_CODE_JSON = MAX_SDP + 256;

export type CodeType = 'offer' | 'answer';

export interface LinkDescription {
  type: CodeType;
  sdp: string;
}

/** What a code of a mesh says besides: where the link belongs. */
export interface MeshInvite {
  /** The id of the cluster. */
  room: string;
  /** The device that made the code. */
  node: string;
  link: string;
}

export const isMeshId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\w-]{1,128}$/.test(value);

const isSdp = (value: unknown): value is string =>
  typeof value === 'string' && value.startsWith('v=') && value.length <= MAX_SDP;

export function encodeDirectConnectCode(
  { type, sdp }: { type?: unknown; sdp?: unknown },
  invite?: MeshInvite,
): string {
  if ((type !== 'offer' && type !== 'answer') || !isSdp(sdp)) {
    throw new DirectConnectError('INVALID_DESCRIPTION');
  }
  const code = { v: VERSION, t: type, s: sdp, ...(invite && { m: invite }) };
  return base64Encode(utf8Encode(JSON.stringify(code)));
}

export function decodeCodeBase64(code: string): Bytes {
  const trimmed = code.trim();
  if (trimmed === '' || trimmed.length > MAX_CODE) throw new DirectConnectError('INVALID_CODE');
  return base64Decode(trimmed);
}

function readCode(code: string): Record<string, unknown> {
  const json = utf8DecodeStrict(decodeCodeBase64(code));
  if (json.length > MAX_CODE_JSON) throw new DirectConnectError('INVALID_CODE');
  const value: unknown = JSON.parse(json);
  if (typeof value !== 'object' || value === null) throw new DirectConnectError('INVALID_CODE');
  return value as Record<string, unknown>;
}

export function decodeDirectConnectCode(code: string, type: CodeType): LinkDescription {
  const { v, t, s } = readCode(code);
  if (v !== VERSION || t !== type || !isSdp(s)) throw new DirectConnectError('INVALID_CODE');
  return { type, sdp: s };
}

/** Null for anything that is no code. */
export function codeTypeOf(code: string): CodeType | null {
  for (const type of ['offer', 'answer'] as const) {
    try {
      return decodeDirectConnectCode(code, type).type;
    } catch {
      // The other one, or none.
    }
  }
  return null;
}

/** Null for the code of a pair. */
export function parseMeshInvite(code: string): MeshInvite | null {
  if (codeTypeOf(code) !== 'offer') decodeDirectConnectCode(code, 'answer');
  const invite = readCode(code).m as Partial<MeshInvite> | null | undefined;
  if (invite === undefined || invite === null) return null;
  const { room, node, link } = invite;
  if (!isMeshId(room) || !isMeshId(node) || !isMeshId(link)) {
    throw new DirectConnectError('INVALID_MESH_INVITE');
  }
  return { room, node, link };
}
