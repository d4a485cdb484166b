import { utf8Decode } from '@/lib/bytes';

const MAX_CHARACTERS = 1_000_000;
/** No character takes more bytes. */
const MAX_BYTES = 4 * MAX_CHARACTERS;

async function fetchFile(url: string, signal: AbortSignal): Promise<Blob> {
  const response = await fetch(url, { credentials: 'include', signal });
  if (!response.ok) throw new Error(`The file answers with ${response.status}`);
  return response.blob();
}

/** The beginning of a text file. */
export async function readText(url: string, signal: AbortSignal): Promise<string> {
  const file = await fetchFile(url, signal);
  const bytes = new Uint8Array(await file.slice(0, MAX_BYTES).arrayBuffer());
  const isUtf16 = bytes[0] === 0xff && bytes[1] === 0xfe;
  const text = isUtf16 ? new TextDecoder('utf-16le').decode(bytes) : utf8Decode(bytes);
  return text.slice(0, MAX_CHARACTERS);
}

/**
 * An address for a frame, or null for what is no PDF, and where the browser shows none: on Android, the frame would stay
 * empty. Anything else in a frame could run as a page of this app, so neither the name nor the type that somebody gave
 * the file counts.
 */
export async function createPdfUrl(url: string, signal: AbortSignal): Promise<string | null> {
  if (!navigator.pdfViewerEnabled) return null;
  const file = await fetchFile(url, signal);
  if ((await file.slice(0, 5).text()) !== '%PDF-') return null;
  signal.throwIfAborted();
  return URL.createObjectURL(new Blob([file], { type: 'application/pdf' }));
}
