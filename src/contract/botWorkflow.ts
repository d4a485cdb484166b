export type StepType =
  | 'trigger'
  | 'reply'
  | 'question'
  | 'condition'
  | 'value'
  | 'memory'
  | 'delay'
  | 'ai'
  | 'web'
  | 'http'
  | 'record'
  | 'python'
  | 'board';

export const triggerKinds = ['message', 'command', 'manual', 'schedule', 'webhook'] as const;
export type TriggerKind = (typeof triggerKinds)[number];

export const conditionOperators = [
  'equals',
  'contains',
  'startsWith',
  'empty',
  'greater',
  'less',
] as const;
export type ConditionOperator = (typeof conditionOperators)[number];

export interface WorkflowStep {
  id: string;
  type: StepType;
  /** A new step has the English label of its type; shown through `translate`. */
  title: string;
  /** 0 to 6000 each. */
  position: { x: number; y: number };
  /** Imported steps may hold anything here. */
  config: Record<string, unknown>;
}

/** `true` and `false` leave a condition, `next` every other step. */
export type WorkflowBranch = 'next' | 'true' | 'false';

export interface WorkflowEdge {
  from: string;
  to: string;
  branch: WorkflowBranch;
}

export interface WorkflowDefinition {
  v: 1;
  nodes: WorkflowStep[];
  edges: WorkflowEdge[];
}

/** What the owner allows a bot to do. */
export interface BotGrants {
  web: boolean;
  ai: boolean;
  python: boolean;
  records: boolean;
  /** Ids of boards on which it may add cards. */
  boards: string[];
  /** Names of services that it may read. */
  hosts: string[];
}
