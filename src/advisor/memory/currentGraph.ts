import { buildMemoryGraphInSteps } from './graph/buildMemoryGraph';
import type { MemoryGraph } from './graph/memoryGraph';
import { patchMap, useMapState } from './mapState';
import type { MemoryInputs } from './memorySnapshot';

interface GraphSource {
  inputs: MemoryInputs;
  facts: string;
  reminders: readonly unknown[];
}

let timer: ReturnType<typeof setTimeout> | undefined;
let mayBuildAt = 0;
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
  mayBuildAt = 0;
}

/**
 * A message shows on the map at once. While more keep coming, the map follows them in steps: each time it is made and drawn
 * anew, it takes several times what a message may.
 */
const REST = 10_000;

async function buildShown(): Promise<void> {
  timer = undefined;
  const { inputs, settings, graph } = useMapState.getState();
  if (inputs === null || !settings?.isShown) return;
  if (graph !== null) mayBuildAt = performance.now() + REST;
  await graphOf(inputs);
}

/** Call it when anything has changed that the map shows. Only what arrives by itself `mayWait`. */
export function updateShownGraph(mayWait = false): void {
  const canWait = mayWait && useMapState.getState().graph !== null;
  if (canWait && timer !== undefined) return;
  clearTimeout(timer);
  timer = setTimeout(buildShown, canWait ? Math.max(0, mayBuildAt - performance.now()) : 0);
}
