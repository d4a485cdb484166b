import { useState } from 'react';
import { useAreRowsHeld } from '@/chat-list/rows/heldRows';
import { classNames } from '@/ui/classNames';
import { Notice } from '@/ui/controls/Notice';
import { AiIcon, AlertIcon } from '@/ui/icons';
import { isolateNumbers } from '@/ui/isolateNumbers';
import { type UnreadSummary as Summary, useUnreadSummary } from './useUnreadSummary';

const tones = { urgent: 'warning', normal: 'accent', casual: 'neutral' } as const;

/** What has its place above the list: the rows below must not jump with every message. */
function usePlacedSummary(openDialogId: number | null): Summary {
  const { summary, isPending } = useUnreadSummary(openDialogId);
  const isHeld = useAreRowsHeld();
  const [placed, setPlaced] = useState(summary);
  if (!isHeld && !isPending && placed !== summary) setPlaced(summary);
  return { summary: placed, isPending: placed !== summary };
}

export interface UnreadSummaryProps {
  /** The conversation beside the list, whose messages speak for themselves. */
  openDialogId: number | null;
}

/** What is new, in a sentence or two above the list. */
export function UnreadSummary({ openDialogId }: UnreadSummaryProps) {
  const { summary, isPending } = usePlacedSummary(openDialogId);
  const { has_summary, text, category } = summary;
  if (!has_summary || !text) return null;
  return (
    <div role="status" aria-live="polite" className="px-3 pb-2">
      <Notice tone={tones[category]} icon={category === 'urgent' ? <AlertIcon /> : <AiIcon />}>
        {/* It says what was unread before. Its room stays for the next one. */}
        <p dir="auto" className={classNames('text-foreground', isPending && 'invisible')}>
          {isolateNumbers(text)}
        </p>
      </Notice>
    </div>
  );
}
