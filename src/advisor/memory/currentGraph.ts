import { buildMemoryGraphInSteps } from './graph/buildMemoryGraph';
import type { MemoryGraph } from './graph/memoryGraph';
import { patchMap, useMapState } from './mapState';
import type { MemoryInputs } from './memorySnapshot';

interface GraphSource {
  inputs: MemoryInputs;
  facts: string;
  reminders: readonly unknown[];
}

let latest: { source: GraphSource; graph: Promise<MemoryGraph> } | null = null;

async function build(inputs: MemoryInputs): Promise<MemoryGraph> {
  const { settings } = useMapState.getState();
  const { ids, conversations, boards, voiceMemories, voiceIndexTruncated } = inputs;
  const { facts = '', reminders = [] } = settings ?? {};
  const known = new Set(ids);
  return buildMemoryGraphInSteps({
    conversations,
    notes: facts,
    reminders: reminders.filter(({ dialog_id }) => !dialog_id || known.has(dialog_id)),
    boards,
    voiceMemories,
    voiceIndexTruncated,
  });
}

/** The graph of exactly what is remembered now; made once, however many ask. */
export function graphOf(inputs: MemoryInputs): Promise<MemoryGraph> {
  const { facts = '', reminders = [] } = useMapState.getState().settings ?? {};
  const { source } = latest ?? {};
  const isKnown =
    source?.inputs === inputs && source.facts === facts && source.reminders === reminders;
  if (latest !== null && isKnown) return latest.graph;
  const made = { source: { inputs, facts, reminders }, graph: build(inputs) };
  latest = made;
  void made.graph.then((graph) => {
    const isCurrent = latest === made && useMapState.getState().inputs === inputs;
    if (isCurrent) patchMap({ graph, madeOf: inputs });
  });
  return made.graph;
}

export function forgetGraph(): void {
  latest = null;
}

/** A map that is looked at takes a tenth of the page's time at most, however many messages arrive. */
const REST = 10;
/** What changes while one is made waits for it. */
const LONGEST_BUILD = 1000;

let timer: ReturnType<typeof setTimeout> | undefined;
let mayBuildAt = 0;

async function buildShown(): Promise<void> {
  timer = undefined;
  const { inputs, settings } = useMapState.getState();
  if (inputs === null || !settings?.isShown) return;
  const began = performance.now();
  mayBuildAt = began + LONGEST_BUILD;
  await graphOf(inputs);
  const now = performance.now();
  mayBuildAt = now + (now - began) * REST;
}

/** Call it when anything has changed that the map shows. `now` is for what must not stay on the screen. */
export function updateShownGraph(now = false): void {
  if (timer !== undefined && !now) return;
  clearTimeout(timer);
  const { graph } = useMapState.getState();
  const isUrgent = now || graph === null;
  timer = setTimeout(buildShown, isUrgent ? 0 : Math.max(0, mayBuildAt - performance.now()));
}
