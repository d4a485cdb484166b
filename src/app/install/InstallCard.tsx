/*
 * Draws the invitation to install the app, in one of two forms chosen by the device. On iOS the
 * main button unfolds written steps for Safari; elsewhere it calls onInstall. The card holds no
 * state but whether the steps are unfolded: showing, hiding and remembering a dismissal are left
 * to whoever renders it.
 */
import { useId, useState } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { isIOSDevice } from '@/page/viewport';
import { classNames } from '@/ui/classNames';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { AddToScreenIcon, DownloadIcon, ShareIcon, XIcon } from '@/ui/icons';

export interface InstallCardProps {
  /** A screen has kept room for it; at the entrance it lies over the end of the page. */
  isPlaced: boolean;
  /**
   * Called only where the browser can install by itself; on iOS the main button never reaches it.
   */
  onInstall: () => void;
  /**
   * Called by the cross, in both forms of the card.
   */
  onDismiss: () => void;
}

function SafariSteps() {
  // The flex layout goes on a span inside each item, because a list item that is itself a flex box
  // loses its number.
  const line = 'inline-flex flex-wrap items-center gap-x-1.5 align-top';
  return (
    <ol className="mt-3 grid list-decimal gap-1.5 border-border border-t ps-5 pt-3 text-sm rtl:[list-style-type:persian]">
      <li>
        <span className={line}>
          <ShareIcon size={15} className="text-accent-ink" />
          {translate('Tap')} <b>{translate('Share')}</b> {translate("in Safari's toolbar")}
        </span>
      </li>
      <li>
        <span className={line}>
          <AddToScreenIcon size={15} className="text-accent-ink" />
          {translate('Choose')} <b>{translate('Add to Home Screen')}</b>
        </span>
      </li>
      <li>
        {translate('Keep')} <b>{translate('Open as Web App')}</b>{' '}
        {/* Safari's own word in every language; the app has buttons of its own that say "Add". */}
        {translate('enabled if shown, tap')} <b>Add</b>
        {translate(', then launch Osmire from your Home Screen.')}
      </li>
    </ol>
  );
}

export function InstallCard({ isPlaced, onInstall, onDismiss }: InstallCardProps) {
  // The value is not needed here. The hook is called so that the card renders again, with fresh
  // translate() results, when the language changes.
  useLanguage();
  const titleId = useId();
  // The element with this id is rendered even while the steps are folded, so aria-controls on the
  // button has a target from the start.
  const stepsId = useId();
  const [isUnfolded, setUnfolded] = useState(false);
  // Safari offers nothing that a page could call.
  const isByHand = isIOSDevice();
  // The heading names the section, which makes it a region that assistive technology and the tests
  // can find as "Install Osmire". With isPlaced false the card is fixed above the safe area at the
  // bottom; with true it takes part in the layout of its container.
  return (
    <section
      data-install-card
      aria-labelledby={titleId}
      aria-live="polite"
      className={classNames(
        'glass appear p-3 in-data-[android-beta=true]:hidden in-data-[keyboard=open]:hidden',
        !isPlaced &&
          'fixed inset-x-4 bottom-[calc(var(--osmire-safe-bottom)+1rem)] z-90 mx-auto max-w-[26rem]',
      )}
    >
      <div className="flex flex-wrap items-center gap-3">
        <img src="/icon-192.png" alt="" width={44} height={44} className="rounded-md" />
        <div className="min-w-0 flex-1 basis-28">
          <h2 id={titleId} className="font-semibold">
            {translate('Install Osmire')}
          </h2>
          <p className="text-muted text-sm">
            {isByHand
              ? translate('Open full screen from your Home Screen')
              : translate('Full screen, offline, and instant launch')}
          </p>
        </div>
        <div className="ms-auto flex items-center gap-3">
          <Button
            size="sm"
            leftIcon={<DownloadIcon />}
            aria-expanded={isByHand ? isUnfolded : undefined}
            aria-controls={isByHand ? stepsId : undefined}
            onClick={isByHand ? () => setUnfolded(!isUnfolded) : onInstall}
          >
            {isByHand ? translate('How') : translate('Install')}
          </Button>
          <IconButton label={translate('Not now')} size="sm" onClick={onDismiss}>
            <XIcon />
          </IconButton>
        </div>
      </div>
      <div id={stepsId}>{isUnfolded && <SafariSteps />}</div>
    </section>
  );
}
