import { useEffect, useEffectEvent, useState } from 'react';
import { useWhenConnected } from '@/ui/useWhenConnected';

interface Answer<Data> {
  /** The latest that came; null before the first. */
  data: Data | null;
  /** Of the last attempt. */
  error: unknown;
  isLoading: boolean;
  reload: () => void;
}

interface AnswerOptions {
  /** How long the question has to stand before it is asked. */
  delay?: number;
  onFailure?: (error: unknown) => void;
}

/**
 * Asks the server whenever the question is another one. The answer lives as long as the component: accounts, addresses
 * and the log stay in no cache of the app.
 */
export function useAnswer<Data>(
  question: string,
  ask: () => Promise<Data>,
  { delay = 0, onFailure }: AnswerOptions = {},
): Answer<Data> {
  const [attempt, setAttempt] = useState(0);
  const [state, setState] = useState({
    data: null as Data | null,
    error: null as unknown,
    isLoading: true,
  });
  const begin = useEffectEvent(ask);
  const report = useEffectEvent((error: unknown) => onFailure?.(error));

  // biome-ignore lint/correctness/useExhaustiveDependencies: another question or attempt asks anew
  useEffect(() => {
    let isCurrent = true;
    setState((before) => ({ ...before, isLoading: true }));
    const timer = setTimeout(async () => {
      try {
        const data = await begin();
        if (isCurrent) setState({ data, error: null, isLoading: false });
      } catch (error) {
        if (!isCurrent) return;
        setState((before) => ({ ...before, error, isLoading: false }));
        report(error);
      }
    }, delay);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [question, attempt, delay]);

  const reload = () => setAttempt((count) => count + 1);
  useWhenConnected(state.error !== null, reload);
  return { ...state, reload };
}
