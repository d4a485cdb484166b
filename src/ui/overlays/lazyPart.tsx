import {
  type ComponentType,
  type Dispatch,
  type FunctionComponent,
  type ReactNode,
  type SetStateAction,
  startTransition,
  useEffect,
  useState,
} from 'react';
import { needPersianPart, translate, useLanguage } from '@/i18n/translate';
import { useBackHandler } from '@/page/useBackHandler';
import { Button } from '@/ui/controls/Button';
import { loadPatiently } from '@/ui/controls/loadPatiently';
import { RetryIcon } from '@/ui/icons';
import { useWhenConnected } from '@/ui/useWhenConnected';
import type { DialogProps } from './Dialog';
import { toast } from './toast';

const tell = () =>
  toast.error('This page could not be loaded', 'Check your connection and try again.');

function PartFailed({ onRetry }: { onRetry: () => Promise<void> }) {
  useLanguage();
  const [isBusy, setBusy] = useState(false);
  return (
    <p role="alert" className="part-failed">
      {translate('This page could not be loaded')}
      <Button
        size="sm"
        variant="secondary"
        leftIcon={<RetryIcon />}
        loading={isBusy}
        onClick={() => {
          setBusy(true);
          void onRetry();
        }}
      >
        {translate('Try again')}
      </Button>
    </p>
  );
}

type Load<Props> = () => Promise<{ default: ComponentType<Props> }>;

/** The code of a part, for all places that show it. */
class PartCode<Props> {
  View: ComponentType<Props> | undefined;
  private coming: Promise<void> | undefined;

  constructor(
    private readonly load: Load<Props>,
    readonly isAskedFor: boolean,
  ) {}

  async fetch(load = this.load): Promise<void> {
    // Right after a start, the Persian texts of such parts are still on their way.
    const [part] = await Promise.all([load(), needPersianPart('screens')]);
    this.View = part.default;
  }

  come(): Promise<void> {
    const onWait = this.isAskedFor ? tell : undefined;
    this.coming ??= this.fetch(() => loadPatiently(this.load, onWait)).finally(() => {
      this.coming = undefined;
    });
    return this.coming;
  }

  async retry(): Promise<void> {
    try {
      await this.load();
    } catch {
      // After a release the old file is gone from the server, and some browsers never ask again for one that failed.
      if (navigator.onLine) location.reload();
    }
  }
}

interface PlaceProps<Props> {
  code: PartCode<Props>;
  values: Props;
  meanwhile: ReactNode;
}

interface AwaitedPartProps<Props> extends PlaceProps<Props> {
  show: Dispatch<SetStateAction<ComponentType<Props> | undefined>>;
}

function AwaitedPart<Props>({ code, values, meanwhile, show }: AwaitedPartProps<Props>) {
  const { isAskedFor } = code;
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    if (hasFailed) return;
    let isHere = true;
    const showView = () => show(() => code.View);
    code.come().then(
      () => {
        if (!isHere) return;
        // What nobody waits for is drawn between the frames.
        if (isAskedFor) showView();
        else startTransition(showView);
      },
      () => isHere && setFailed(true),
    );
    return () => {
      isHere = false;
    };
  }, [code, isAskedFor, hasFailed, show]);
  // Whoever takes back a press that has brought nothing yet means the dialog, and not the screen below it.
  const { open = true, onClose } = values as Partial<Pick<DialogProps, 'open' | 'onClose'>>;
  useBackHandler(isAskedFor && !hasFailed && open && onClose !== undefined, () => onClose?.());
  const beginAnew = () => setFailed(false);
  useWhenConnected(hasFailed && !isAskedFor, beginAnew);

  if (!hasFailed) return meanwhile;
  return isAskedFor && <PartFailed onRetry={() => code.retry().then(beginAnew)} />;
}

function Place<Props extends object>(props: PlaceProps<Props>) {
  const [View, setView] = useState(() => props.code.View);
  return View ? <View {...props.values} /> : <AwaitedPart {...props} show={setView} />;
}

export type LazyPart<Props> = FunctionComponent<
  Props & {
    /** Shown until the code is there. */
    meanwhile?: ReactNode;
  }
> & { preload: () => Promise<void> };

/**
 * A part of a screen whose code is fetched when it is first shown, or earlier by `preload`. It shows as soon as that is
 * there: React would hold it back for a third of a second after the fallback of a `Suspense`. The screen around it stays,
 * whatever becomes of that: without a connection the part comes later, and where it does not come at all, its own place
 * says so. What nobody has asked for is left out until the next connection.
 */
export function lazyPart<Props extends object>(
  load: Load<Props>,
  isAskedFor = true,
): LazyPart<Props> {
  const code = new PartCode(load, isAskedFor);
  return Object.assign(
    ({ meanwhile = null, ...props }: Props & { meanwhile?: ReactNode }) => (
      <Place code={code} values={props as unknown as Props} meanwhile={meanwhile} />
    ),
    {
      async preload() {
        // What fails comes when somebody asks for it.
        if (!code.View) await code.fetch().catch(() => undefined);
      },
    },
  );
}
