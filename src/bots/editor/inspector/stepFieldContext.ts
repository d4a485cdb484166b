import { createContext, useContext } from 'react';
import { fieldText, type WorkflowVariable } from '@/bots/workflow/steps';
import type { WorkflowStep } from '@/contract/botWorkflow';

interface StepFieldContext {
  config: WorkflowStep['config'];
  /** What can be inserted into texts, with its words in the language of the app. */
  variables: readonly WorkflowVariable[];
  readOnly: boolean;
  change: (config: WorkflowStep['config']) => void;
}

export const StepFieldContext = createContext<StepFieldContext | null>(null);

/** The step whose settings are open. */
export function useStepFields() {
  const context = useContext(StepFieldContext);
  if (context === null) throw new Error('This field stands outside the settings of a step.');
  return { ...context, textOf: (name: string) => fieldText(context.config, name) };
}
