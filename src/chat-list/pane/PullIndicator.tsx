/*
 * Shows how far the list is pulled: the icon turns four degrees per pixel, 40 at a distance of 10,
 * and spins by itself from `READY` on.
 */
import { classNames } from '@/ui/classNames';
import { RefreshIcon } from '@/ui/icons';

/**
 * Must not exceed `HELD` in `usePullToRefresh`, also 40, or the icon would stand still while the
 * list is read.
 */
const READY = 40;

export function PullIndicator({ distance }: { distance: number }) {
  if (distance <= 0) return null;
  const isReady = distance >= READY;
  return (
    <div
      className="grid place-items-center overflow-hidden"
      style={{ blockSize: distance }}
      aria-hidden="true"
    >
      <RefreshIcon
        size={18}
        className={classNames(isReady ? 'animate-spin text-accent-ink' : 'text-muted opacity-60')}
        style={isReady ? undefined : { rotate: `${distance * 4}deg` }}
      />
    </div>
  );
}
