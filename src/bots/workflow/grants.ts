/*
 * Compares the steps of a workflow with what a bot is allowed, and lists what is missing. Each
 * entry carries the piece of grant that would fill its gap, so that mergeGrants can fold the
 * entries into the old grants. Asking requiredBotGrants again with the merged result then gives an
 * empty list.
 */
import type { BotGrants, StepType, WorkflowDefinition } from '@/contract/botWorkflow';
import { text } from './text.ts';

/** A permission that a workflow needs and does not have. */
export interface GrantRequirement {
  key: string;
  label: string;
  grant: Partial<BotGrants>;
}

/**
 * The freeze is shallow: the two lists inside are not frozen, so add to a copy, as the functions
 * below do.
 */
export const noGrants: Readonly<BotGrants> = Object.freeze({
  web: false,
  ai: false,
  python: false,
  records: false,
  boards: [],
  hosts: [],
});

/** Null: no address that a browser could read. */
export function hostOf(url: unknown): string | null {
  const address = String(url ?? '');
  return URL.canParse(address) ? new URL(address).hostname : null;
}

export function requiredBotGrants(
  { nodes }: WorkflowDefinition,
  grants: BotGrants,
): GrantRequirement[] {
  const has = (type: StepType) => nodes.some((node) => node.type === type);
  // An AI step that searches needs two grants, web as well as ai.
  const searches = nodes.some(({ type, config }) => type === 'ai' && config.webSearch === true);
  const found: GrantRequirement[] = [];
  if (!grants.web && (has('web') || searches)) {
    found.push({
      key: 'web',
      label: text('Search and read public websites'),
      grant: { web: true },
    });
  }
  if (!grants.ai && has('ai')) {
    found.push({ key: 'ai', label: text('Use Osmire AI'), grant: { ai: true } });
  }
  if (!grants.python && has('python')) {
    found.push({ key: 'python', label: text('Run isolated Python'), grant: { python: true } });
  }
  if (!grants.records && has('record')) {
    found.push({ key: 'records', label: text('Collect records'), grant: { records: true } });
  }
  const add = (requirement: GrantRequirement) => {
    // Two steps that use the same board or host ask for it once.
    if (!found.some(({ key }) => key === requirement.key)) found.push(requirement);
  };
  for (const { type, config } of nodes) {
    const { boardId } = config;
    if (type === 'board' && typeof boardId === 'string' && !grants.boards.includes(boardId)) {
      const grant = { boards: [...grants.boards, boardId] };
      add({ key: `board:${boardId}`, label: text('Add board cards'), grant });
    }
    const host = type === 'http' ? hostOf(config.url) : null;
    if (host !== null && !grants.hosts.includes(host)) {
      const grant = { hosts: [...grants.hosts, host] };
      add({ key: `host:${host}`, label: text('Read approved services'), grant });
    }
  }
  return found;
}

/** The grants once every requirement is met. */
export function mergeGrants(
  grants: BotGrants,
  requirements: readonly GrantRequirement[],
): BotGrants {
  const added = requirements.map(({ grant }) => grant);
  const join = (lists: (string[] | undefined)[]) => [
    ...new Set(lists.flatMap((list) => list ?? [])),
  ];
  // Object.assign lets the last list win. With hosts a and b missing, each requirement lists just
  // one of them, so a would be lost without the joins that follow.
  return {
    ...Object.assign({}, grants, ...added),
    boards: join([grants.boards, ...added.map(({ boards }) => boards)]),
    hosts: join([grants.hosts, ...added.map(({ hosts }) => hosts)]),
  };
}
