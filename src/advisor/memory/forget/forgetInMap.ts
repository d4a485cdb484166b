import { cancelBuild } from '@/advisor/memory/buildMap';
import { dropMemory, installMemory } from '@/advisor/memory/installMap';
import { mayKeep, useMapState } from '@/advisor/memory/mapState';
import { deleteStoredMap, persistWithin } from '@/advisor/memory/storeMap';
import { cancelSync } from '@/advisor/memory/syncMap';
import { GATHER } from './removals';
import { type Removal, withoutForgotten } from './withoutForgotten';

/** Nothing is remembered any more, here or in what is stored. Whoever needs a map has it built anew. */
export function forgetAll(userId: number): void {
  cancelBuild();
  cancelSync();
  dropMemory();
  void deleteStoredMap(userId);
}

/** Takes deleted messages off the open map; all of it, when AI may no longer read a part. */
export function forgetInMap(userId: number, removal: Removal | null): void {
  const { inputs } = useMapState.getState();
  if (inputs?.userId !== userId) return;
  if (!mayKeep(inputs)) {
    forgetAll(userId);
  } else if (removal !== null) {
    const left = withoutForgotten(inputs, [removal]);
    if (left !== inputs) persistWithin(GATHER, installMemory(left));
  }
}
