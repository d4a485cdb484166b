import { useDirectConnectStore } from '@/calls/direct/directConnectStore';
import { useSteady } from '@/chat-list/rows/heldRows';
import { lazyPart } from '@/ui/overlays/lazyPart';

// The menu leads there as well.
const Banner = lazyPart(
  async () => ({
    default: (await import('@/calls/direct/screen/DirectConnectBanner')).DirectConnectBanner,
  }),
  false,
);

/** Whether there is a chat with devices nearby to return to. */
export function DirectConnectSlot({ onOpen }: { onOpen: () => void }) {
  const isShown = useSteady(
    useDirectConnectStore(
      ({ status, messages }) =>
        status === 'connected' || status === 'degraded' || messages.length > 0,
    ),
  );
  return isShown && <Banner onOpen={onOpen} />;
}
