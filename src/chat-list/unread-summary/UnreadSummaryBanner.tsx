import { useEffect, useState } from 'react';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { lazyPart } from '@/ui/overlays/lazyPart';
import type { UnreadSummaryProps } from './UnreadSummary';

const UnreadSummary = lazyPart(
  async () => ({ default: (await import('./UnreadSummary')).UnreadSummary }),
  false,
);

/** The messages themselves come first. */
const START_DELAY = 1000;

/** Asks for a summary, and for the code that does so, once the app has started. */
export function UnreadSummaryBanner(props: UnreadSummaryProps) {
  const isOn = useAiSettingsStore((state) => state.enabled);
  const [hasStarted, setStarted] = useState(false);
  useEffect(() => {
    const timer = setTimeout(setStarted, START_DELAY, true);
    return () => clearTimeout(timer);
  }, []);
  return isOn && hasStarted && <UnreadSummary {...props} />;
}
