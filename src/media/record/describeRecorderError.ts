/** Why camera or microphone could not be opened. These texts are English in every language of the app. */
export function describeRecorderError(error: unknown, usesCamera: boolean): string {
  const devices = usesCamera ? 'camera and microphone' : 'microphone';
  const hasName = typeof error === 'object' && error !== null && 'name' in error;
  const name = hasName ? String(error.name) : '';
  switch (name) {
    case 'NotAllowedError':
    case 'SecurityError':
      return `Allow ${devices} in Android Settings → Apps → Osmire Beta → Permissions. Also check Android’s Camera access and Microphone access switches.`;
    case 'NotReadableError':
    case 'AbortError':
      return `Android could not start your ${devices}. Close other camera/recording apps, check the privacy switches, then try again.`;
    case 'NotFoundError':
    case 'OverconstrainedError':
      return `Android WebView could not open your ${devices}. Update Osmire Beta and Android System WebView, check app permissions, then retry.`;
    default:
      return `Could not start your ${devices}${name && ` (${name})`}. Check Android app permissions and update Android System WebView.`;
  }
}
