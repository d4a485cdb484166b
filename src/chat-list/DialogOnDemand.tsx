import { type ComponentType, useEffect, useState } from 'react';
import { toast } from '@/ui/overlays/toast';

interface DialogBasics {
  open: boolean;
  onClose: () => void;
}

type DialogOnDemandProps<Props extends DialogBasics> = Props & {
  /** The same function every time. */
  load: () => Promise<ComponentType<Props>>;
};

/** A dialog whose code is fetched when it is first opened. It stays then, or it could not close gently. */
export function DialogOnDemand<Props extends DialogBasics>({
  load,
  ...rest
}: DialogOnDemandProps<Props>) {
  const [loaded, setLoaded] = useState<{ View: ComponentType<Props> } | null>(null);
  const props = rest as unknown as Props;
  const { open, onClose } = props;
  const isMissing = open && loaded === null;
  useEffect(() => {
    if (!isMissing) return;
    let isGone = false;
    load().then(
      (View) => !isGone && setLoaded({ View }),
      () => {
        if (isGone) return;
        toast.error('This page could not be loaded', 'Check your connection and try again.');
        onClose();
      },
    );
    return () => {
      isGone = true;
    };
  }, [isMissing, load, onClose]);
  return loaded && <loaded.View {...props} />;
}
