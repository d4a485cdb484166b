/*
 * Draws its children under a veil and, after one tap, without it. There is no way back except
 * mounting anew, which begins veiled again.
 */
import { type ReactNode, useState } from 'react';
import { translate } from '@/i18n/translate';
import { EyeIcon } from '@/ui/icons';

/** Hides what its sender has marked until the reader taps it. */
export function SpoilerVeil({ children }: { children: ReactNode }) {
  const [isVeiled, setVeiled] = useState(true);
  if (!isVeiled) return children;
  // `inert` keeps clicks and focus from the hidden children, so the button gets the tap.
  return (
    <div className="spoiler-veil">
      <div inert>{children}</div>
      <span className="on-media media-veil">
        <EyeIcon size={16} />
        {translate('Tap to view')}
      </span>
      <button
        type="button"
        className="media-open"
        aria-label={translate('Reveal spoiler media')}
        data-holdable=""
        onClick={() => setVeiled(false)}
      />
    </div>
  );
}
