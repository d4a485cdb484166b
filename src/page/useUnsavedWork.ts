/*
 * Registers a component's unsaved work for as long as it has some, and turns the request to give
 * it up into a question the component can render. The registered object stays the same while the
 * component lives and reads the newest arguments through a ref, so a new description needs no new
 * registration. `ask` puts the question into state; `stay` drops it, and `leave` drops it and goes
 * on.
 */
import { useContext, useLayoutEffect, useRef, useState } from 'react';
import { UNSAFE_NavigationContext } from 'react-router';
import { holdUnsavedWork, type LosesWork, type UnsavedWork } from './unsavedWork';

interface Question {
  onward: () => void;
  descriptions: readonly string[];
}

/** `description` says what would be lost, translated. */
export function useUnsavedWork(hasUnsaved: boolean | LosesWork, description = '') {
  // Tests and the gallery show parts of the app without its router.
  const router: { navigator: Parameters<typeof holdUnsavedWork>[1] } | null =
    useContext(UNSAFE_NavigationContext);
  const navigator = router?.navigator;
  const [question, setQuestion] = useState<Question | null>(null);
  const latest = useRef({ hasUnsaved, description });
  useLayoutEffect(() => {
    latest.current = { hasUnsaved, description };
  });

  const [work] = useState<UnsavedWork>(() => ({
    isLost: (way) => {
      const { hasUnsaved } = latest.current;
      return typeof hasUnsaved === 'function' ? hasUnsaved(way) : hasUnsaved;
    },
    get description() {
      return latest.current.description;
    },
    ask: (onward, lost) => {
      const descriptions = [...new Set(lost.map((each) => each.description))];
      setQuestion({ onward, descriptions });
    },
  }));
  // A function counts as held whatever it would answer, since it can only answer once a way is
  // known.
  const isHeld = hasUnsaved !== false;
  useLayoutEffect(
    () => (isHeld ? holdUnsavedWork(work, navigator) : undefined),
    [isHeld, work, navigator],
  );

  return {
    work,
    /** What is asked about, or null. */
    lost: question?.descriptions ?? null,
    stay: () => setQuestion(null),
    leave: () => {
      setQuestion(null);
      question?.onward();
    },
  };
}
