/*
 * Shows the streak and the seven days that end with today. Days are plain numbers here: a day is
 * marked as completed when its number is among the claimed days of the game record, and it becomes
 * a date just to get its weekday. Screen readers get one sentence for a day, while the mark and
 * the short name are hidden from them.
 */
import './streak.css';
import { getLocale, plural, translate } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';
import type { ZubiGameRecord } from '@/pet/rules/gameRecord';
import { dateOfZubiDay } from '@/pet/rules/stages';
import { CheckIcon, FlameIcon } from '@/ui/icons';

/**
 * Zero gets a sentence of its own instead of a count.
 */
function streakTitle(streak: number): string {
  if (streak === 0) return translate('Every streak starts with today.');
  return translate(plural(streak, '{0} day of showing up', '{0} days of showing up'), [streak]);
}

/**
 * Claimed comes first, so today changes from the flame to the check once its reward is collected.
 * An unclaimed earlier day gets a dot.
 */
function DayMark({ isClaimed, isToday }: { isClaimed: boolean; isToday: boolean }) {
  if (isClaimed) return <CheckIcon size={18} />;
  return isToday ? <FlameIcon size={18} /> : '·';
}

/** The last seven days. One without an adventure is nothing bad. */
export function StreakPanel({ game, today }: { game: ZubiGameRecord; today: number }) {
  // Oldest first: with today as 20 the numbers run from 14 to 20.
  const week = Array.from({ length: 7 }, (_, at) => today - 6 + at);
  // A fixed UTC zone keeps the device's own time zone from moving the weekday to the day before or
  // after.
  const nameDay = (day: number) =>
    dateFormatter(getLocale(), { weekday: 'short', timeZone: 'UTC' }).format(dateOfZubiDay(day));
  // Whole sentences are translated and not pieced together, so a language can order the words its
  // own way.
  const describe = (day: number, isClaimed: boolean) => {
    const name = nameDay(day);
    if (day !== today) {
      return translate(isClaimed ? '{0}: completed' : '{0}: not completed', [name]);
    }
    return translate(isClaimed ? '{0}, today: completed' : '{0}, today: not completed', [name]);
  };
  return (
    <section className="set-card pet-week" aria-label={translate('Daily streak')}>
      <header>
        <h2>{streakTitle(game.streak)}</h2>
        <p>
          {translate(
            plural(
              game.bestStreak,
              'Best: {0} day · A missed day never takes away your growth.',
              'Best: {0} days · A missed day never takes away your growth.',
            ),
            [game.bestStreak],
          )}
        </p>
      </header>
      <ol>
        {week.map((day) => {
          const isClaimed = game.claimedDays.includes(day);
          return (
            <li
              key={day}
              data-done={isClaimed || undefined}
              aria-current={day === today ? 'date' : undefined}
            >
              <span className="sr-only">{describe(day, isClaimed)}</span>
              <span className="pet-day" aria-hidden="true">
                <DayMark isClaimed={isClaimed} isToday={day === today} />
              </span>
              <span aria-hidden="true">{nameDay(day)}</span>
            </li>
          );
        })}
      </ol>
    </section>
  );
}
