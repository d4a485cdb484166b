import { type ComponentType, lazy, Suspense } from 'react';
import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { useSteady } from '@/chat-list/rows/heldRows';

const Banner = lazy<ComponentType<{ onOpen: () => void }>>(() =>
  import('@/calls/direct/screen/DirectConnectBanner').then(
    ({ DirectConnectBanner }) => ({ default: DirectConnectBanner }),
    // The menu leads there as well, and the list must not fail for this.
    () => ({ default: () => null }),
  ),
);

/** Whether there is a chat with devices nearby to return to. */
export function DirectConnectSlot({ onOpen }: { onOpen: () => void }) {
  const isShown = useSteady(
    useDirectConnectStore(
      ({ status, messages }) =>
        status === 'connected' || status === 'degraded' || messages.length > 0,
    ),
  );
  return (
    isShown && (
      <Suspense>
        <Banner onOpen={onOpen} />
      </Suspense>
    )
  );
}
