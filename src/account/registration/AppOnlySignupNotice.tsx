/*
 * Tells a visitor that accounts are made in the Android app, with a download link where an address
 * for it is set, and a link to sign in. RegisterPage shows it in place of the whole step form when
 * registration.isAppOnly is true.
 */
import { Link } from 'react-router';
import { pageTitle, textLink } from '@/account/entrance/entranceStyles';
import { translate, useLanguage } from '@/i18n/translate';
import { androidAppPage } from '@/lib/buildSettings';
import { DownloadIcon, PhoneDeviceIcon } from '@/ui/icons';

/**
 * When androidAppPage is empty, just the download button drops out; the instructions and the way
 * to sign in remain.
 */
export function AppOnlySignupNotice() {
  useLanguage();
  return (
    <section className="grid justify-items-center gap-4 text-balance text-center">
      <span className="grid size-16 place-items-center rounded-xl bg-accent/16 text-accent-ink">
        <PhoneDeviceIcon size={30} />
      </span>
      <div role="alert">
        <h1 className={pageTitle}>{translate('Create your account in the app')}</h1>
        <p className="mt-2 text-muted">
          {translate(
            'Accounts are made in the Osmire Android app. Install it, sign up there, then come back and sign in here with the same details.',
          )}
        </p>
      </div>
      {androidAppPage !== '' && (
        <a href={androidAppPage} className="button button-primary button-lg w-full gap-2">
          <DownloadIcon size={18} />
          {translate('Download Osmire beta')}
        </a>
      )}
      <p className="text-muted text-sm">
        {translate('Already have an account?')}{' '}
        <Link to="/login" className={textLink}>
          {translate('Sign in')}
        </Link>
      </p>
    </section>
  );
}
