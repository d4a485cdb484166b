/*
 * Draws one month as a grid of day buttons, with dots for saved events and controls to change the
 * month. It holds no state: the shown month and the chosen day come from the caller, and changes
 * go back through `onMonth` and `onChoose`. The dates come from `monthGrid`, so the month may be a
 * Persian one, and day numbers are positions in it and not `getDate()`. Arrow keys move the chosen
 * day, and the focus has to follow it after the new render.
 */
import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';
import { formatFullDate, formatMonth } from '@/i18n/dates';
import { formatNumber, getLocale, plural, translate } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';
import { isSameDay } from '@/tools/saved/savedEntry';
import { Button } from '@/ui/controls/Button';
import { IconButton } from '@/ui/controls/IconButton';
import { ChevronEndIcon, ChevronStartIcon } from '@/ui/icons';
import { daysBefore, firstWeekday, monthGrid } from './monthGrid';

/**
 * Limits the dots alone; the label read aloud still gives the full count.
 */
const MOST_DOTS = 3;

/**
 * 1 January 2023 was a Sunday, so weekday 0 gives that day and weekday 6 gives Saturday, 7
 * January.
 */
function weekdayName(weekday: number): string {
  const locale = getLocale();
  // Persian has no short names but letters.
  const length = locale === 'fa-IR' ? 'narrow' : 'short';
  const aSunday = new Date(2023, 0, 1 + weekday);
  return dateFormatter(locale, { weekday: length }).format(aSunday);
}

interface MonthViewProps {
  /** Any day of the month that is shown. */
  month: Date;
  chosen: Date;
  countOn: (day: Date) => number;
  onMonth: (month: Date) => void;
  onChoose: (day: Date) => void;
}

export function MonthView({ month, chosen, countOn, onMonth, onChoose }: MonthViewProps) {
  const { start, next, previousDay, days, dateAt } = monthGrid(month);
  const today = new Date();
  const first = firstWeekday();
  // Changes the month and the chosen day together, so that the chosen day stays within the grid.
  // Were it outside, no button would have `tabIndex` 0 and the Tab key would pass the days by.
  const show = (day: Date) => {
    onMonth(day);
    onChoose(day);
  };
  function moveByKey(event: KeyboardEvent<HTMLElement>) {
    const { key, currentTarget: grid } = event;
    // In a right-to-left page the next day stands to the left, so ArrowRight means -1 there and
    // ArrowLeft +1.
    const toRight = document.documentElement.dir === 'rtl' ? -1 : 1;
    const steps: Record<string, number> = {
      ArrowLeft: -toRight,
      ArrowRight: toRight,
      ArrowUp: -7,
      ArrowDown: 7,
    };
    const step = steps[key];
    // Leaves before `preventDefault`, so Tab, Enter and Space keep their usual work on the
    // buttons.
    if (step === undefined) return;
    event.preventDefault();
    const day = new Date(chosen);
    // `setDate` carries over the end of a month: 29 January plus 7 becomes 5 February. `day` is a
    // copy, since this would otherwise change the caller's `chosen`.
    day.setDate(day.getDate() + step);
    // The new day may be in a month that is not drawn yet. Without `flushSync` the search below
    // could still find the button that was pressed before.
    flushSync(() => show(day));
    grid.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus();
  }
  return (
    <div className="month">
      <header>
        <IconButton
          size="lg"
          label={translate('Previous month')}
          onClick={() => show(monthGrid(previousDay).start)}
        >
          <ChevronStartIcon />
        </IconButton>
        <h3 aria-live="polite">{formatMonth(start)}</h3>
        <IconButton size="lg" label={translate('Next month')} onClick={() => show(next)}>
          <ChevronEndIcon />
        </IconButton>
      </header>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys move between the buttons inside */}
      <div className="month-days" onKeyDown={moveByKey}>
        {Array.from({ length: 7 }, (_, place) => (first + place) % 7).map((weekday) => (
          <small key={weekday} aria-hidden="true">
            {weekdayName(weekday)}
          </small>
        ))}
        {Array.from({ length: days }, (_, index) => dateAt(index + 1)).map((day, index) => {
          const count = countOn(day);
          const events =
            count > 0
              ? `, ${translate(plural(count, '{0} saved event', '{0} saved events'), [count])}`
              : '';
          // Only the first day is given a column, and the others follow it. With weeks from
          // Saturday, a month that begins on a Thursday has 5 days before it and starts in column
          // 6.
          return (
            <button
              key={day.getTime()}
              type="button"
              className="month-day"
              // The whole month is one stop of the Tab key.
              tabIndex={isSameDay(day, chosen) ? 0 : -1}
              style={index === 0 ? { gridColumnStart: daysBefore(start, first) + 1 } : undefined}
              aria-label={formatFullDate(day) + events}
              aria-pressed={isSameDay(day, chosen)}
              aria-current={isSameDay(day, today) ? 'date' : undefined}
              onClick={() => onChoose(day)}
            >
              {formatNumber(index + 1)}
              <span className="month-dots">
                {Array.from({ length: Math.min(count, MOST_DOTS) }, (_, dot) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: dots are all the same
                  <i key={dot} />
                ))}
              </span>
            </button>
          );
        })}
      </div>
      <Button variant="ghost" size="sm" onClick={() => show(new Date())}>
        {translate('Today')}
      </Button>
    </div>
  );
}
