import { renewTexts } from './translate';

const MINUTE = 60_000;

/** "Today" is another day after midnight, also on a page that stays open. Gives the way to end it. */
export function followDays(): () => void {
  let today = new Date().toDateString();
  const look = () => {
    const now = new Date().toDateString();
    if (now === today) return;
    today = now;
    renewTexts();
  };
  // One timer until midnight would come late on a device that has slept.
  const timer = setInterval(look, MINUTE);
  document.addEventListener('visibilitychange', look);
  return () => {
    clearInterval(timer);
    document.removeEventListener('visibilitychange', look);
  };
}
