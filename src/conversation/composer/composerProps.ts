import type { TogetherKind } from '@/contract/together';
import type { SendTarget } from '@/messaging/send/sealOutgoing';

export interface ChatComposerProps extends SendTarget {
  savedMessages?: boolean;
  /** Whether the automatic answer of AI may run here. */
  allowAiAutoAnswer?: boolean;
  /** Opens the form for something new of this kind. */
  onTogether?: ((kind: TogetherKind) => void) | undefined;
  /** Takes a question to the advisor, in Saved Messages. */
  onAdvisorPrompt?: ((question: string) => void) | undefined;
  /** Opens the assistant of the conversation, with a question or an empty text. */
  onConversationPrompt?: ((question: string) => void) | undefined;
}
