const endings: Readonly<Record<string, readonly string[]>> = {
  'image/jpeg': ['jpg', 'jpeg', 'jfif'],
  'image/png': ['png'],
  'image/gif': ['gif'],
  'image/webp': ['webp'],
  'image/svg+xml': ['svg'],
  'video/mp4': ['mp4', 'm4v', 'mov'],
  'video/webm': ['webm', 'mkv'],
  'video/quicktime': ['mov', 'qt'],
  'audio/mpeg': ['mp3'],
  'audio/mp4': ['m4a', 'mp4', 'aac'],
  'audio/ogg': ['ogg', 'oga', 'opus'],
  'audio/webm': ['webm'],
  'audio/wav': ['wav'],
  'audio/flac': ['flac'],
  'application/pdf': ['pdf'],
  'text/plain': ['txt'],
};
const pictureEndings = ['image/jpeg', 'image/png', 'image/gif', 'image/webp'].flatMap(
  (type) => endings[type] ?? [],
);

/** The letters and digits after the last dot, in lower case. */
export function fileExtension(name: string | null | undefined): string {
  return /\.([a-z0-9]+)$/i.exec(name ?? '')?.[1]?.toLowerCase() ?? '';
}

/** The name under which a file is saved: the one it was sent with, and an ending with which it opens. */
export function savedName(name: string | null, mimeType = '', fallback = 'file'): string {
  const fitting = endings[mimeType.split(';', 1)[0] ?? ''] ?? [];
  const [ending] = fitting;
  const given = name || fallback;
  const present = fileExtension(given);
  if (ending === undefined || fitting.includes(present)) return given;
  // Phones call a photo what they like; its first bytes know better.
  if (mimeType.startsWith('image/') && pictureEndings.includes(present)) {
    return `${given.slice(0, -present.length)}${ending}`;
  }
  return present ? given : `${given}.${ending}`;
}
