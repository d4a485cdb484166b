export interface UploadedFile {
  name: string;
  type: string;
  size: number;
  bytes: Uint8Array<ArrayBuffer>;
}

const decoder = new TextDecoder();
const LINE = '\r\n';

/** Browsers write a quote or a line break in a name as a percent code. */
const readName = (text: string) =>
  text.replace(/%(22|0D|0A)/gi, (code) => decodeURIComponent(code));

/**
 * The fields of a multipart body. Files are views of the body, which may be 200 MiB: the platform's own `formData`
 * copies it five times. Null: the body is broken.
 */
export function parseMultipart(
  body: Buffer<ArrayBuffer>,
  contentType: string,
): Map<string, string | UploadedFile> | null {
  const boundary = /boundary="?([^";]+)/i.exec(contentType)?.[1];
  if (boundary === undefined) return null;
  const fields = new Map<string, string | UploadedFile>();
  const delimiter = `${LINE}--${boundary}`;
  let start = boundary.length + 2;
  if (decoder.decode(body.subarray(0, start)) !== `--${boundary}`) return null;
  while (decoder.decode(body.subarray(start, start + 2)) === LINE) {
    const headEnd = body.indexOf(LINE + LINE, start);
    const end = headEnd < 0 ? -1 : body.indexOf(delimiter, headEnd + 2);
    if (end < 0) return null;
    const head = decoder.decode(body.subarray(start, headEnd));
    const bytes = body.subarray(headEnd + 4, end);
    const name = /[; ]name="([^"]*)"/i.exec(head)?.[1];
    const fileName = /[; ]filename="([^"]*)"/i.exec(head)?.[1];
    const type = /^content-type: *(.*)$/im.exec(head)?.[1] ?? '';
    if (name === undefined) return null;
    fields.set(
      readName(name),
      fileName === undefined
        ? decoder.decode(bytes)
        : { name: readName(fileName), type, size: bytes.length, bytes },
    );
    start = end + delimiter.length;
  }
  return decoder.decode(body.subarray(start, start + 2)) === '--' ? fields : null;
}
