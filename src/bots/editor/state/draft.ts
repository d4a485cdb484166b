import type { BotAppearance, BotDetail } from '@/contract/bots';
import type { WorkflowDefinition } from '@/contract/botWorkflow';
import { defaultBotAppearance } from '@/messaging/bots/BotAvatar';

/** What somebody edits of a bot until it is saved. Never changed in place: undo keeps what was. */
export interface Draft {
  definition: WorkflowDefinition;
  name: string;
  description: string;
  appearance: BotAppearance;
}

/** What was not saved when the server ended the session. */
export interface LeftDraft {
  /** Of the draft that it began with. */
  version: number;
  draft: Draft;
}

export const draftOf = ({ definition, name, description, appearance }: BotDetail): Draft => ({
  definition,
  name,
  description,
  appearance: appearance ?? defaultBotAppearance,
});

/** Two drafts are the same when this is. */
export const textOfDraft = ({ definition, name, description, appearance }: Draft): string =>
  JSON.stringify([definition, name, description, appearance]);

const MOST_STEPS_BACK = 40;

export interface Edits {
  definition: WorkflowDefinition;
  /** The newest is the last. */
  past: readonly WorkflowDefinition[];
  /** The next is the first. */
  future: readonly WorkflowDefinition[];
}

export const edited = ({ definition, past }: Edits, next: WorkflowDefinition): Edits => ({
  definition: next,
  past: [...past, definition].slice(-MOST_STEPS_BACK),
  future: [],
});

export function undone(edits: Edits): Edits {
  const definition = edits.past.at(-1);
  if (definition === undefined) return edits;
  return { definition, past: edits.past.slice(0, -1), future: [edits.definition, ...edits.future] };
}

export function redone(edits: Edits): Edits {
  const [definition, ...future] = edits.future;
  if (definition === undefined) return edits;
  return { definition, past: [...edits.past, edits.definition], future };
}
