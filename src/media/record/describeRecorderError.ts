/*
 * Turns whatever was thrown while opening the devices into a translated sentence with advice. The
 * name of the error selects one of four reasons, and the reason selects the wording from one of
 * two tables, for the Android shell or for a browser. Names that are not listed count as unknown.
 */
import { text } from '@/i18n/text';
import { translate } from '@/i18n/translate';
import { isInAndroidShell } from '@/page/android/shellBridge';

type Reason = 'refused' | 'taken' | 'missing' | 'unknown';

/**
 * Only the wordings for 'unknown' have a place for the name of the error, since the other three
 * already say what is wrong.
 */
const reasons: Readonly<Record<string, Reason>> = {
  NotAllowedError: 'refused',
  SecurityError: 'refused',
  NotReadableError: 'taken',
  AbortError: 'taken',
  NotFoundError: 'missing',
  OverconstrainedError: 'missing',
};

const inShell: Readonly<Record<Reason, string>> = {
  refused: text(
    'Allow {0} in Android Settings → Apps → Osmire Beta → Permissions. Also check Android’s Camera access and Microphone access switches.',
  ),
  taken: text(
    'Android could not start your {0}. Close other camera/recording apps, check the privacy switches, then try again.',
  ),
  missing: text(
    'Android WebView could not open your {0}. Update Osmire Beta and Android System WebView, check app permissions, then retry.',
  ),
  unknown: text(
    'Could not start your {0}{1}. Check Android app permissions and update Android System WebView.',
  ),
};

const inBrowser: Readonly<Record<Reason, string>> = {
  refused: text('Allow Osmire to use your {0} in the settings of your browser, then try again.'),
  taken: text(
    'Could not start your {0}. Close other apps that record or make calls, then try again.',
  ),
  missing: text('Your browser found no {0}. Connect what is missing, then try again.'),
  unknown: text('Could not start your {0}{1}. Update your browser, then try again.'),
};

/** Why camera or microphone could not be opened, and what to do about it where the app runs. */
export function describeRecorderError(error: unknown, usesCamera: boolean): string {
  const devices = translate(usesCamera ? 'camera and microphone' : 'microphone');
  // Anything can be thrown: a string or null has no name and ends as 'unknown'.
  const hasName = typeof error === 'object' && error !== null && 'name' in error;
  const name = hasName ? String(error.name) : '';
  // Asks for own keys only, or a name like 'constructor' would find what every object inherits.
  const reason = Object.hasOwn(reasons, name) ? reasons[name] : undefined;
  const wording = isInAndroidShell() ? inShell : inBrowser;
  // A TypeError in a browser, without camera, gives 'Could not start your microphone (TypeError).'
  // With an empty name the brackets vanish too.
  return translate(wording[reason ?? 'unknown'], [devices, name && ` (${name})`]);
}
