import type { BotDetail } from '@/contract/bots';

export interface BotEditorProps {
  /** As the server had it when the editor was opened, or has it by now. */
  initialBot: BotDetail;
}

/** Where somebody builds a bot. To be mounted anew (`key`) for another bot or another person. */
export function BotEditor({ initialBot }: BotEditorProps) {
  return <h1 dir="auto">{initialBot.name}</h1>;
}
