import { memo } from 'react';
import { translate, useLanguage } from '@/i18n/translate';
import { isolateNumbers } from '@/ui/isolateNumbers';

/** A question, as it was typed. */
export const OwnTurn = memo(({ text }: { text: string }) => {
  useLanguage();
  return (
    <article className="advisor-turn advisor-own">
      <small>{translate('You')}</small>
      <div className="bubble bubble-out">
        {/* Its direction is that of the words alone: the bubble stays on the side of its person. */}
        <p dir="auto">{isolateNumbers(text)}</p>
      </div>
    </article>
  );
});
