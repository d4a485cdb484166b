/*
 * Shows a short summary above a list that can be unfolded: how many commitments are open, and
 * which dependencies wait for something overdue. Commitments come in as props, while the alerts
 * are worked out in each render from the notes and those commitments. With neither of them it
 * renders nothing.
 */
import './briefing.css';
import { useId, useState } from 'react';
import { overdueDependencyAlerts, parseDependencyLines } from '@/advisor/memory/graph/dependencies';
import { formatNumber, getLocale, plural, translate, useLanguage } from '@/i18n/translate';
import { dateFormatter } from '@/lib/dateFormatter';
import type { Reminder } from '@/tools/reminders/reminderService';
import { AlertIcon, CommitmentIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';

/**
 * Limits the rows and not the number in the summary: of 7 commitments the summary says 7 and the
 * list shows the first 4. Alerts are not limited.
 */
const MOST_COMMITMENTS = 4;

interface BriefingProps {
  /** The open ones. */
  commitments: readonly Reminder[];
  /**
   * Free text, from which only the lines that describe a dependency are used here.
   */
  notes: string;
}

/**
 * Gives hours and minutes in the reader's locale. The full value stays in the dateTime attribute
 * of the time element.
 */
const clockTime = (time: string) =>
  dateFormatter(getLocale(), { hour: '2-digit', minute: '2-digit' }).format(new Date(time));

/** What is due, and what waits for something that is late. */
export function Briefing({ commitments, notes }: BriefingProps) {
  useLanguage();
  const [isOpen, setOpen] = useState(false);
  // The list stays in the page while folded, merely hidden, so aria-controls has an element to
  // point to.
  const listId = useId();
  const alerts = overdueDependencyAlerts(parseDependencyLines(notes), commitments);
  // Stands after the hooks, whose number must not depend on the data.
  if (commitments.length === 0 && alerts.length === 0) return null;
  // Compares with the moment of rendering. No timer runs here, so a row turns "Overdue" with the
  // next render after its time has passed.
  const isLate = ({ due_at }: Reminder) => new Date(due_at) < new Date();
  return (
    <section className="advisor-briefing">
      <div>
        <span>
          <CommitmentIcon size={17} />
          <b>{formatNumber(commitments.length)}</b>{' '}
          {translate(plural(commitments.length, 'Active Commitment', 'Active Commitments'))}
        </span>
        {alerts.length > 0 && (
          <span className="text-warning">
            <AlertIcon size={17} />
            <b>{formatNumber(alerts.length)}</b> {translate('Dependency Alerts')}
          </span>
        )}
        <button
          type="button"
          className="advisor-link"
          aria-expanded={isOpen}
          aria-controls={listId}
          onClick={() => setOpen(!isOpen)}
        >
          {translate(isOpen ? 'Hide' : 'View summary')}
        </button>
      </div>
      <ul id={listId} hidden={!isOpen}>
        {alerts.map((alert) => (
          <li key={alert}>
            <AlertIcon size={16} />
            <span dir="auto">{alert}</span>
          </li>
        ))}
        {commitments.slice(0, MOST_COMMITMENTS).map((commitment) => (
          <li key={commitment.id}>
            <CommitmentIcon size={16} />
            <span dir="auto">{isolateNumbers(commitment.title)}</span>
            <time dateTime={commitment.due_at} className={isLate(commitment) ? 'text-danger' : ''}>
              {clockTime(commitment.due_at)}
              {isLate(commitment) && ` · ${translate('Overdue')}`}
            </time>
          </li>
        ))}
      </ul>
    </section>
  );
}
