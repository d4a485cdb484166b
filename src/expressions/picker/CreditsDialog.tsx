/*
 * Shows a small modal with the credits for the animations. The host owns the open state and gets
 * onClose when the modal wants to close, so nothing is stored here.
 */
import type { ReactNode } from 'react';
import { translate } from '@/i18n/translate';
import { Modal } from '@/ui/overlays/Modal';

/**
 * The new tab gets neither a handle on this window nor a referrer, which is what the rel value is
 * for.
 */
function Link({ to, children }: { to: string; children: ReactNode }) {
  return (
    <a href={to} target="_blank" rel="noopener noreferrer" className="text-accent-ink underline">
      {children}
    </a>
  );
}

/**
 * Names and licence titles stay outside translate, so they read the same in every language.
 */
export function CreditsDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      initialFocus="panel"
      title={translate('Animation credits')}
    >
      <div className="grid gap-3 text-sm leading-relaxed">
        <p>
          <bdi>Noto Emoji, © Google LLC</bdi> ·{' '}
          <Link to="https://www.apache.org/licenses/LICENSE-2.0">Apache-2.0</Link>
        </p>
        <p>
          <Link to="https://github.com/googlefonts/noto-emoji">Noto Emoji</Link> ·{' '}
          {translate('Movements, GIF backgrounds and gift effects by Osmire.')}
        </p>
        <p>
          <bdi>lottie-web, © Airbnb, MIT</bdi>
        </p>
      </div>
    </Modal>
  );
}
