/*
 * Introduces the studio and links to its three steps. The parent passes the ids that it also gives
 * to the step sections, and a click looks up the section by the link's hash, scrolls to it and
 * focuses it.
 */
import type { MouseEvent } from 'react';
import { isMotionOff } from '@/appearance/perfStore';
import { text } from '@/i18n/text';
import { formatNumber, translate } from '@/i18n/translate';
import { Badge } from '@/ui/controls/Badge';
import { LockIcon } from '@/ui/icons';

/**
 * The place in this list picks the id from stepIds, so both must keep the same order. The titles
 * also serve as React keys and have to differ. Translation waits until the render, as this list is
 * built only once.
 */
const steps = [
  { title: text('Choose a conversation'), hint: text('Remove private details first') },
  { title: text('Check the examples'), hint: text('Correct and approve answers') },
  { title: text('Use your examples'), hint: text('Download or train when ready') },
];

/** The address stays: each step in the history would stand between the settings and the chats. */
function jump(event: MouseEvent<HTMLAnchorElement>) {
  event.preventDefault();
  // The hash includes its "#", which is not part of the element's id.
  const step = document.getElementById(event.currentTarget.hash.slice(1));
  step?.scrollIntoView({ block: 'start', behavior: isMotionOff() ? 'auto' : 'smooth' });
  // Moves keyboard and screen reader users along with the view. A plain focus call would scroll at
  // once and cut across the smooth scrolling.
  step?.focus({ preventScroll: true });
}

export function StudioHead({ stepIds }: { stepIds: readonly string[] }) {
  return (
    <header className="train-head">
      <p className="train-origin">
        <Badge>
          <LockIcon size={12} />
          {translate('Your private dataset')}
        </Badge>
        {translate('Osmire Intelligence')}
      </p>
      <h2>{translate('Teach AI with examples')}</h2>
      <p>
        {translate(
          'Choose a conversation, check the questions and answers it produces, then download them or use them to train AI. A dataset is simply a collection of these examples.',
        )}
      </p>
      <nav aria-label={translate('Training steps')}>
        {steps.map(({ title, hint }, place) => (
          <a key={title} href={`#${stepIds[place]}`} onClick={jump}>
            <i>{formatNumber(place + 1)}</i>
            <span>
              <b>{translate(title)}</b>
              {translate(hint)}
            </span>
          </a>
        ))}
      </nav>
    </header>
  );
}
