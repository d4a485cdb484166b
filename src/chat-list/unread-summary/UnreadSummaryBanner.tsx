import type { SummaryModule } from '@/contract/ai';
import { useAiSettingsStore } from '@/preferences/aiSettingsStore';
import { Notice } from '@/ui/controls/Notice';
import { AiIcon, AlertIcon } from '@/ui/icons';
import { useUnreadSummary } from './useUnreadSummary';

const tones = { urgent: 'warning', normal: 'accent', casual: 'neutral' } as const satisfies Record<
  SummaryModule['category'],
  string
>;

function Summary() {
  const { has_summary, text, category } = useUnreadSummary();
  if (!has_summary || !text) return null;
  return (
    <div role="status" aria-live="polite" className="px-3 pb-2">
      <Notice tone={tones[category]} icon={category === 'urgent' ? <AlertIcon /> : <AiIcon />}>
        <p dir="auto" className="text-foreground">
          {text}
        </p>
      </Notice>
    </div>
  );
}

/** What is new, in a sentence or two above the list. */
export function UnreadSummaryBanner() {
  const isOn = useAiSettingsStore((state) => state.enabled);
  return isOn && <Summary />;
}
