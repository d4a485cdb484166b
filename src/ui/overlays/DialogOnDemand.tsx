import { useState } from 'react';
import type { LazyPart } from './lazyPart';

interface DialogBasics {
  open: boolean;
  onClose: () => void;
}

type DialogOnDemandProps<Props extends DialogBasics> = Props & { part: LazyPart<Props> };

/** A dialog whose code is fetched when it is first opened. It stays then, or it could not close gently. */
export function DialogOnDemand<Props extends DialogBasics>({
  part: Part,
  ...rest
}: DialogOnDemandProps<Props>) {
  const props = rest as unknown as Props;
  const [wasOpened, setWasOpened] = useState(false);
  if (props.open && !wasOpened) setWasOpened(true);
  return wasOpened && <Part {...props} />;
}
