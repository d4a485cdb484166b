import { text } from '@/i18n/text';
import { toast } from '@/ui/overlays/toast';

/** Whether Google has led the whole page back here. */
export const isGoogleReturn = (query: URLSearchParams) =>
  query.has('google') || query.has('google_error');

/** Says how linking went, after Google has led the whole page back here. Gives whether the address told anything. */
export function reportGoogleReturn(query: URLSearchParams): boolean {
  const failure = query.get('google_error');
  if (query.get('google') === 'linked') {
    toast.success('Google linked', 'You can now sign in with one press.');
  }
  if (failure === 'GOOGLE_ALREADY_LINKED') {
    toast.error(
      'That Google account is already in use',
      text(
        'It is linked to a different Osmire account. Unlink it there first, or choose another Google account.',
      ),
    );
  } else if (failure !== null) {
    toast.error('Could not link Google', 'The sign-in did not complete. Please try again.');
  }
  return isGoogleReturn(query);
}
