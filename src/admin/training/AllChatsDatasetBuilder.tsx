import type { TrainingCapabilities } from '@/contract/training';

export interface AllChatsDatasetBuilderProps {
  capabilities: TrainingCapabilities | null;
  /** Examples were made. */
  onCreated: () => void;
}

/** Has examples made of what somebody has written in all conversations. */
export function AllChatsDatasetBuilder(_: AllChatsDatasetBuilderProps) {
  return null;
}
