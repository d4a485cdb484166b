import './answers.css';
import { useLayoutEffect, useRef } from 'react';
import { useAskState } from '@/advisor/asking/askState';
import type { AdvisorSession, ChatTurn } from '@/advisor/chats/advisorChat';
import { isMotionOff } from '@/appearance/perfStore';
import { translate, useLanguage } from '@/i18n/translate';
import { AnswerTurn } from './AnswerTurn';
import { OwnTurn } from './OwnTurn';
import type { ReminderOrigin } from './saveProposedReminder';

/** So near to the end somebody reads what arrives. */
const NEAR_END = 120;

/** Keeps the end of a chat in view, unless somebody has scrolled up to read. */
function useEndInView(chatId: string, ...changes: unknown[]) {
  const list = useRef<HTMLDivElement>(null);
  const height = useRef(0);
  const isBusy = useAskState((state) => state.isBusy);
  const wasBusy = useRef(isBusy);
  const shownChat = useRef('');
  useLayoutEffect(() => {
    const page = list.current?.parentElement;
    if (!page) return;
    if (!list.current?.hasChildNodes()) {
      height.current = 0;
      page.scrollTop = 0;
      return;
    }
    const isOther = shownChat.current !== chatId;
    const hasBegun = isOther || (isBusy && !wasBusy.current);
    shownChat.current = chatId;
    const wasNear = page.scrollTop + page.clientHeight >= height.current - NEAR_END;
    wasBusy.current = isBusy;
    height.current = page.scrollHeight;
    if (!wasNear && !hasBegun) return;
    const behavior = isOther || isBusy || isMotionOff() ? 'instant' : 'smooth';
    page.scrollTo({ top: page.scrollHeight, behavior });
  }, [chatId, isBusy, ...changes]);
  return list;
}

interface ChatTurnsProps {
  session: AdvisorSession;
  origin: ReminderOrigin;
}

export function ChatTurns({ session, origin }: ChatTurnsProps) {
  useLanguage();
  const { id, turns, updatedAt } = session;
  const { isBusy, sent, streamed } = useAskState();
  const list = useEndInView(id, turns, sent, streamed);
  const pending: ChatTurn[] = sent === '' ? [] : [{ role: 'user', content: sent }];
  // The question and its answer stand where they will stay: as others, they would be drawn anew when they are finished.
  const shown: ChatTurn[] = [...turns, ...pending];
  if (isBusy) shown.push({ role: 'assistant', content: streamed });
  const growing = isBusy ? shown.length - 1 : -1;
  return (
    <div ref={list} role="log" aria-label={translate('Chat')} className="advisor-turns">
      {shown.map(({ role, content }, place) =>
        role === 'user' ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a chat only grows at its end
          <OwnTurn key={`${id}:${place}`} text={content} />
        ) : (
          <AnswerTurn
            // biome-ignore lint/suspicious/noArrayIndexKey: a chat only grows at its end
            key={`${id}:${place}`}
            answer={content}
            isGrowing={place === growing}
            question={turns[place - 1]}
            updatedAt={updatedAt}
            origin={origin}
          />
        ),
      )}
    </div>
  );
}
