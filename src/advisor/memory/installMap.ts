import { forgetGraph, updateShownGraph } from './currentGraph';
import { dropMap, patchMap } from './mapState';
import type { MemoryInputs } from './memorySnapshot';
import { compactConversationMemory } from './record/compactMemory';
import { allowToStore } from './storeMap';

/** Takes this for what is remembered from now on. The map on the screen follows at once, unless it `mayWait`. */
export function installMemory(inputs: MemoryInputs, mayWait = false): MemoryInputs {
  const compact = {
    ...inputs,
    conversations: compactConversationMemory(inputs.conversations),
  };
  allowToStore(compact);
  patchMap({ inputs: compact, savedAt: null });
  updateShownGraph(mayWait);
  return compact;
}

/** Nothing is remembered any more, and nothing that waits to be stored will be. */
export function dropMemory(): void {
  allowToStore(null);
  forgetGraph();
  dropMap();
}
