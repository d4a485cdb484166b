import '@/ui/controls/aiTile.css';
import { memo, useMemo } from 'react';
import type { ChatTurn } from '@/advisor/chats/advisorChat';
import { translate, useLanguage } from '@/i18n/translate';
import { Badge } from '@/ui/controls/Badge';
import { AiIcon } from '@/ui/icons';
import { AdvisorReplyEnd } from './AdvisorReplyEnd';
import { AnswerText } from './AnswerText';
import { parseAdvisorActions, shownWhileGrowing } from './parseAdvisorActions';
import type { ReminderOrigin } from './saveProposedReminder';

interface AnswerTurnProps {
  answer: string;
  /** More of it is on its way. */
  isGrowing: boolean;
  /** The turn before it. */
  question: ChatTurn | undefined;
  /** When the chat last went on, for turns that know no time of their own. */
  updatedAt: number;
  origin: ReminderOrigin;
}

/** An answer keeps its place on the page while it grows and after, so that nothing of it is drawn twice. */
export const AnswerTurn = memo((props: AnswerTurnProps) => {
  const { answer, isGrowing, question, updatedAt, origin } = props;
  useLanguage();
  const shown = useMemo(
    () => (isGrowing ? shownWhileGrowing(answer) : parseAdvisorActions(answer).cleanContent),
    [answer, isGrowing],
  );
  return (
    <article className="advisor-turn" aria-busy={isGrowing}>
      <header>
        <span className="ai-tile advisor-sign" aria-hidden="true">
          <AiIcon size={17} />
        </span>
        <b>{translate('Osmire AI')}</b>
        {isGrowing ? (
          <small role="status">{translate('Thinking & synthesizing…')}</small>
        ) : (
          <Badge>{translate('AI')}</Badge>
        )}
      </header>
      {shown === '' && isGrowing ? (
        <p className="advisor-waits">
          <span className="typing-dots" aria-hidden="true">
            <i />
            <i />
            <i />
          </span>
          {translate('Synthesizing response…')}
        </p>
      ) : (
        <AnswerText text={shown} />
      )}
      {!isGrowing && (
        <AdvisorReplyEnd
          answer={answer}
          question={question?.role === 'user' && !question.isSuggested ? question.content : ''}
          askedAt={question?.at ?? updatedAt}
          origin={origin}
        />
      )}
    </article>
  );
});
