export interface AiAutoAnswerOptions {
  enabled: boolean;
  /** Offers an answer; false when somebody is writing already. */
  onDraft: (text: string) => boolean;
  onSend: (text: string) => Promise<boolean>;
}

/** Answers new messages by an AI service of the person's own. No build has one yet. */
export function useAiAutoAnswer(_dialogId: number, _options: AiAutoAnswerOptions): void {}
