import { foldText } from '@/lib/searchText';

/** "What did rose say about it?", "What does my mom want?" */
const asksEnglish =
  /\bwhat\s+(?:did|does|has)\s+(?:(?:the|my|our|mrs?|ms|dr|aunt|uncle)\.?\s+)?(?!(?:the|my|our|you|we|they)$)[\p{L}\p{N}_]+$/iu;
/** «امید چی گفت؟», «خاله شیرین درباره سفر چی می‌خواهد؟» */
const beginsPersian =
  /^\P{L}*(?:(?:خانم|اقای?|دکتر|مهندس|خاله|عمه|عمو|دایی|مامان|بابا)\s+)?[\p{L}\p{N}_]+$/u;
const asksPersian =
  /\s(?:چی|چه|چ[یه] ?کار)\s+(?:(?:می ?)?(?:گفت|نوشت|کرد|خواست)(?:ه|ن|ند)?|می ?(?:گه|گوید|گن|کنه|کند|کنن|خواد|خواهد|خوان))(?!\p{L})/u;
/** «درباره بهار چی گفت؟» asks for somebody else. */
const isSpokenOf = /(?<!\p{L})(?:درباره(?: ?ی)?|مورد|به|از|با|در|برای)\s+[\p{L}\p{N}_]+$/u;

/** «دیروز امید چی گفت؟» as well: whoever stands right before the question is meant. */
function isAskedInPersian(first: string, rest: string): boolean {
  const place = rest.search(asksPersian);
  return beginsPersian.test(first) ? place >= 0 : place === 0 && !isSpokenOf.test(first);
}

/** Whether a question asks what somebody said, did or wants, and names them at the end of its first part. */
export const isAskedFor = (first: string, rest: string): boolean =>
  asksEnglish.test(first)
    ? /^\s+\p{L}/u.test(rest)
    : isAskedInPersian(foldText(first), foldText(rest));
