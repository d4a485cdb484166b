/*
 * Draws placeholder bubbles for messages that are still loading, either alone or within the
 * message flow.
 */
import { Skeleton } from '@/ui/controls/Skeleton';

/**
 * The widths double as React keys, so they must all differ. Every third bubble stands at the far
 * side, here 66 and 44.
 */
const widths = [58, 40, 66, 34, 52, 44, 60];

export function BubblesToCome() {
  return (
    <div className="grid gap-2" aria-busy="true">
      {widths.map((width, place) => (
        <Skeleton
          key={width}
          rounded="xl"
          className={`h-11 ${place % 3 === 2 ? 'justify-self-end' : ''}`}
          style={{ width: `${width}%` }}
        />
      ))}
    </div>
  );
}

/** They stand where the messages will: at the field. */
export function ListSkeleton() {
  return (
    <div className="message-flow">
      <BubblesToCome />
      <div className="typing-room" />
    </div>
  );
}
