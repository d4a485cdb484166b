import { useState } from 'react';
import { flushSync } from 'react-dom';
import { aiBuildFlags } from '@/lib/buildSettings';
import { currentSession } from '@/session/session';
import { toast } from '@/ui/overlays/toast';
import { isPlatformStaff } from './isPlatformStaff';

interface ProviderAnswer {
  /** The text was a prompt to the provider, and nothing is sent. */
  handled: boolean;
  /** Takes the place of the prompt. */
  draft?: string;
}

/** The messages that somebody has chosen in the conversation: the provider sees these alone. */
interface ChosenMessages {
  /** In the order of choosing. */
  ids: () => readonly number[];
  clear: () => void;
}

interface DirectProviderAi {
  run: (text: string) => Promise<ProviderAnswer>;
  thinking: boolean;
}

/** What a text asks of the provider; null when it is a message. */
export function parseAiPrompt(text: string): string | null {
  const address = /^@ai\b[:,]?/i.exec(text.trim());
  return address === null ? null : text.trim().slice(address[0].length).trim() || null;
}

/**
 * Answers texts that begin with "@ai" by an AI service of the person's own. Only staff have it, and only in builds
 * that switch it on.
 */
export function useDirectProviderAi(dialogId: number, chosen: ChosenMessages): DirectProviderAi {
  const [thinking, setThinking] = useState(false);

  async function run(text: string): Promise<ProviderAnswer> {
    const prompt = aiBuildFlags.legacyDirectProviderAi ? parseAiPrompt(text) : null;
    const session = currentSession();
    if (prompt === null || !isPlatformStaff(session)) return { handled: false };
    try {
      const { answerPrompt } = await import('./answerPrompt');
      // At once: a field that is still disabled takes no answer.
      const whileAsking = (isAsking: boolean) => flushSync(() => setThinking(isAsking));
      const draft = await answerPrompt(session, dialogId, prompt, chosen.ids(), whileAsking);
      if (draft === undefined) return { handled: true };
      chosen.clear();
      return { handled: true, draft };
    } catch {
      toast.error('Osmire AI failed');
      return { handled: true };
    }
  }

  return { run, thinking };
}
