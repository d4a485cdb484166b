import type { TogetherKind } from '@/contract/together';
import { togetherKinds } from './togetherKinds';

/** What the hub of a conversation shows. The address of the page says it, so that "back" leads through it. */
export interface TogetherPlace {
  kind: TogetherKind;
  /** One item; without it the collection. */
  itemId?: string | undefined;
  /** The form for something new. */
  creating?: boolean;
  /** The item was created, but its card did not get into the chat. */
  unshared?: boolean;
}

export function readTogetherPlace(parameters: URLSearchParams): TogetherPlace | null {
  const kind = togetherKinds.find((each) => each.kind === parameters.get('feature'))?.kind;
  if (kind === undefined) return null;
  return {
    kind,
    itemId: parameters.get('together') || undefined,
    creating: parameters.get('newTogether') === '1',
    unshared: parameters.get('togetherUnshared') === '1',
  };
}

/** Changes these parameters and leaves the others; null closes the hub. */
export function writeTogetherPlace(
  parameters: URLSearchParams,
  place: TogetherPlace | null,
): URLSearchParams {
  const fields = {
    feature: place?.kind,
    together: place?.itemId,
    newTogether: place?.creating && '1',
    togetherUnshared: place?.unshared && '1',
  };
  for (const [name, value] of Object.entries(fields)) {
    if (value) parameters.set(name, value);
    else parameters.delete(name);
  }
  return parameters;
}
