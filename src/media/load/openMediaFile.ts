/*
 * Fetches the file of one message and returns it decrypted, typed by its first bytes where these
 * are recognised. Messages of the session protocols carry the file's keys in their text, older
 * encrypted ones take them from the static envelope, and the rest are just downloaded. Keys are
 * always obtained before the download, which ends on the caller's signal or on silence. The signal
 * is checked again between steps, so that an abandoned load does no further work.
 */
import type { ChatMessage } from '@/contract/messages';
import {
  attachmentMetadata,
  decryptAttachment,
  parseAttachmentKeyPayload,
} from '@/crypto/protocol/envelopes/attachment';
import { decryptBytes } from '@/crypto/protocol/envelopes/staticEnvelope';
import { ownAddress } from '@/lib/ownAddress';
import { isDirectProtocolMessage, isGroupProtocolMessage } from '@/messaging/decrypt/messageKeys';
import { decryptMessageText, knownText } from '@/messaging/decrypt/messageText';
import { openStaticMessage } from '@/messaging/decrypt/staticText';
import { isInItsPlace } from '@/messaging/guards/placement';
import { MediaLoadError } from './mediaLoadError';
import { mimeForMessageFile, resolveMediaMime, retypeMediaBlob } from './mediaTypes';

/** A server that stays silent for so long, in milliseconds, has failed. */
const SILENCE = 45_000;

async function download<T>(
  fileUrl: string | null,
  signal: AbortSignal,
  read: (response: Response) => Promise<T>,
): Promise<T> {
  // The sender writes it.
  const address = ownAddress(fileUrl);
  // Thrown before the timer starts, so there is nothing to clear.
  if (address === null) {
    throw new MediaLoadError('The message has no file on this server', 'missing');
  }
  // A controller apart from the caller's signal lets the catch below tell silence, which is a
  // failure, from an abort.
  const silence = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const restart = () => {
    clearTimeout(timer);
    timer = setTimeout(() => silence.abort(new MediaLoadError('No answer', 'failed')), SILENCE);
  };
  // Counts the wait for the headers too, before any chunk can restart it.
  restart();
  try {
    const response = await fetch(address, {
      credentials: 'include',
      signal: AbortSignal.any([signal, silence.signal]),
    });
    signal.throwIfAborted();
    if (!response.ok) throw new MediaLoadError(`media fetch ${response.status}`, 'failed');
    // A large file on a slow line may take as long as it likes while something arrives.
    const watch = new TransformStream<Uint8Array, Uint8Array>({
      // A chunk every 40 seconds keeps the download alive however long it lasts; a gap of 45 ends
      // it.
      transform: (chunk, stream) => {
        restart();
        stream.enqueue(chunk);
      },
    });
    // The new response inherits no headers, and `blob()` takes its type from this one.
    const headers = { 'Content-Type': response.headers.get('Content-Type') ?? '' };
    // Without `await`, the timer would be cleared while the body is still arriving, and the catch
    // would miss its errors.
    return await read(new Response(response.body?.pipeThrough(watch), { headers }));
  } catch (error) {
    // Browsers give other reasons when the body breaks off.
    throw silence.signal.aborted ? silence.signal.reason : error;
  } finally {
    clearTimeout(timer);
  }
}

const readBytes = async (response: Response) => new Uint8Array(await response.arrayBuffer());

/** The keys come first: without them there is nothing to download. */
async function openSealed(message: ChatMessage, me: number, type: string, signal: AbortSignal) {
  // A text that is already known saves the decryption, but counts only for a message in its place.
  const known = isInItsPlace(message, me) ? knownText(message) : undefined;
  const read =
    known === undefined
      ? await decryptMessageText(message, me)
      : ({ text: known, state: 'ok' } as const);
  signal.throwIfAborted();
  if (read.state !== 'ok') {
    const isLocked = read.state === 'locked' || read.state === 'awaiting-key';
    throw new MediaLoadError('The key of the file is missing', isLocked ? 'locked' : 'failed');
  }
  const keys = parseAttachmentKeyPayload(read.text);
  const sealed = await download(message.fileUrl, signal, readBytes);
  signal.throwIfAborted();
  const bytes = await decryptAttachment(sealed, keys);
  // The type sent along with the keys goes before the one guessed from outside; recognised first
  // bytes beat both.
  const mimeType = attachmentMetadata(keys)?.mime ?? type;
  return new Blob([bytes], { type: resolveMediaMime(bytes, message.type, mimeType) });
}

/** Media from before there were protocols with sessions. */
async function openStatic(message: ChatMessage, me: number, type: string, signal: AbortSignal) {
  const { e2eeIv: iv, e2eePqEnvelope } = message;
  // Without an IV the envelope is not opened at all, and the load ends as `locked`.
  const keys = iv && (await openStaticMessage(message, me, e2eePqEnvelope));
  signal.throwIfAborted();
  if (!keys || keys === 'locked') throw new MediaLoadError('The keys are missing', 'locked');
  if (keys === 'failed') throw new MediaLoadError('The sender is not who it seems', 'failed');
  const sealed = await download(message.fileUrl, signal, readBytes);
  signal.throwIfAborted();
  const bytes = await decryptBytes(sealed, iv, keys.privateKey, keys.otherKey, keys.pq);
  return new Blob([bytes], { type: resolveMediaMime(bytes, message.type, type) });
}

/** Downloads the file of a message and decrypts it. */
export async function openMediaFile(
  message: ChatMessage,
  me: number,
  knownType: string | null,
  signal: AbortSignal,
): Promise<Blob> {
  const type = mimeForMessageFile(message, knownType);
  if (isDirectProtocolMessage(message) || isGroupProtocolMessage(message)) {
    return openSealed(message, me, type, signal);
  }
  if (!isInItsPlace(message, me)) {
    throw new MediaLoadError('The message does not belong here', 'failed');
  }
  if (message.e2eeEncrypted) return openStatic(message, me, type, signal);
  // The blob has the server's type, which goes before `type` unless it is empty or
  // `application/octet-stream`.
  const file = await download(message.fileUrl, signal, (response) => response.blob());
  return retypeMediaBlob(file, message.type, type);
}
