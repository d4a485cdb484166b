export interface ProviderAnswer {
  /** The text was a prompt to the provider, and nothing is sent. */
  handled: boolean;
  /** Takes the place of the prompt. */
  draft?: string;
}

export interface DirectProviderAi {
  run: (text: string) => Promise<ProviderAnswer>;
  thinking: boolean;
}

const off: DirectProviderAi = {
  run: () => Promise.resolve({ handled: false }),
  thinking: false,
};

/** Answers texts that begin with "@ai" by an AI service of the person's own. No build has one yet. */
export function useDirectProviderAi(_dialogId: number): DirectProviderAi {
  return off;
}
