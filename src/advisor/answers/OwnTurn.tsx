import { memo } from 'react';
import { translate, useLanguage } from '@/i18n/translate';

/** A question, as it was typed. */
export const OwnTurn = memo(({ text }: { text: string }) => {
  useLanguage();
  return (
    <article className="advisor-turn advisor-own">
      <small>{translate('You')}</small>
      <p dir="auto" className="bubble bubble-out">
        {text}
      </p>
    </article>
  );
});
