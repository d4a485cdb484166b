/*
 * Shows a reply drafted by the advisor, with a button to copy it. The card sends nothing: the
 * draft is displayed and handed to `copy` unchanged. `targetChat` merely adds a line saying whom
 * it is for and is left out when empty, while `isCopied` switches the label of the button.
 */
import './proposals.css';
import { translate, useLanguage } from '@/i18n/translate';
import { useCopyText } from '@/tools/markdown/useCopyText';
import { Button } from '@/ui/controls/Button';
import { ComposeIcon } from '@/ui/icons';
import type { DraftProposal } from './parseAdvisorActions';

/** A message that the advisor has written, for its person to send. */
export function AdvisorDraftCard({ draft, targetChat }: DraftProposal) {
  useLanguage();
  const { isCopied, copy } = useCopyText('Copied', 'Could not copy');
  return (
    <section className="advisor-proposal">
      <header>
        <span className="advisor-tile" aria-hidden="true">
          <ComposeIcon size={20} />
        </span>
        <div>
          <h2>{translate('Proposed Draft Reply')}</h2>
          {targetChat && <small>{translate('For: {0}', [targetChat])}</small>}
        </div>
      </header>
      <div className="advisor-draft">
        <p dir="auto">{draft}</p>
        <Button onClick={() => copy(draft)}>
          {translate(isCopied ? 'Copied ✓' : 'Copy Draft')}
        </Button>
      </div>
    </section>
  );
}
