import { useEffect } from 'react';
import { useBackHandler } from '@/page/useBackHandler';
import { useUnsavedWork } from '@/page/useUnsavedWork';

/** Back leads to the step before, whoever is asked for it: the page, its browser or its shell. */
export function useStepBack(isActive: boolean, goBack: () => void): void {
  useBackHandler(isActive, goBack);
  const { lost, stay } = useUnsavedWork(({ by }) => isActive && by === 'browser');
  useEffect(() => {
    if (lost === null) return;
    stay();
    goBack();
  }, [lost, stay, goBack]);
}
