import { text } from '@/i18n/text';
import { ShellBridge, ShellBridgeError } from '@/page/android/shellBridge';

const bridge = new ShellBridge(
  'OsmireNativeMedia',
  {
    missing: text('Update Osmire Beta to enable the media editor.'),
    timedOut: text('Video preparation timed out.'),
  },
  30 * 60_000,
);

export const isNativeMediaAvailable = () => bridge.isAvailable();

/** Has the media service of the Android shell do something. `onProgress` gets fractions. */
export async function callNativeMedia<Result>(
  action: 'source' | 'export' | 'release',
  fields: Record<string, unknown>,
  signal?: AbortSignal,
  onProgress?: (fraction: number) => void,
): Promise<Result> {
  try {
    return await bridge.request<Result>(action, fields, {
      ...(signal && { signal }),
      ...(onProgress && { onProgress: (percent) => onProgress(percent / 100) }),
    });
  } catch (error) {
    // The shell was told to stop, as if the person had done so.
    const isTimedOut = error instanceof ShellBridgeError && error.code === 'TIMED_OUT';
    throw isTimedOut ? new DOMException('Cancelled', 'AbortError') : error;
  }
}
