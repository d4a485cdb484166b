import { type ComponentType, lazy, type ReactNode, useEffect, useState } from 'react';
import { text } from '@/i18n/text';
import { needPersianPart, type PersianPart, translate, useLanguage } from '@/i18n/translate';
import { RetryIcon } from '@/ui/icons';
import { Button } from './Button';
import { ErrorBoundary } from './ErrorBoundary';
import { loadAgain, loadPatiently } from './loadPatiently';

class ScreenLoadError extends Error {
  override readonly name = 'ScreenLoadError';
}

let lastId = 0;

/** A screen whose code is fetched when it is first shown, or earlier by `preload`. */
export class LazyScreen {
  readonly id: number;
  View: ComponentType;
  /** The same, once its code is there. */
  Loaded: ComponentType | undefined;

  /**
   * `texts` names the part of the Persian texts in which it speaks. What nobody asks for waits for a connection instead
   * of telling that there is none.
   */
  constructor(
    private readonly loadView: () => Promise<ComponentType>,
    private readonly texts: PersianPart = 'screens',
    private readonly isAskedFor = true,
  ) {
    lastId += 1;
    this.id = lastId;
    this.View = this.createView();
  }

  private async load(): Promise<ComponentType> {
    const [view] = await Promise.all([this.loadView(), needPersianPart(this.texts)]);
    this.Loaded = view;
    return view;
  }

  async come(): Promise<ComponentType> {
    const load = () => this.load();
    try {
      return await (this.isAskedFor ? loadAgain(load) : loadPatiently(load));
    } catch (error) {
      throw new ScreenLoadError(text('This page could not be loaded'), { cause: error });
    }
  }

  private createView(): ComponentType {
    return lazy(async () => ({ default: await this.come() }));
  }

  /** Once this has settled, the screen shows at once: React would hold it back after a fallback. */
  async preload(): Promise<void> {
    try {
      this.View = await this.load();
    } catch {
      // Whoever opens the screen sees why.
    }
  }

  async retry(): Promise<void> {
    try {
      await this.load();
    } catch {
      // Browsers remember a module that failed until the page is loaded anew, and after a release the
      // old one is gone from the server.
      if (navigator.onLine) location.reload();
    }
    this.View = this.createView();
  }
}

function LoadFailed({ onRetry }: { onRetry: () => void }) {
  useLanguage();
  return (
    <div role="alert" className="empty-state min-h-[80dvh] content-center">
      <h2 className="font-semibold text-lg">{translate('This page could not be loaded')}</h2>
      <p className="max-w-96 text-muted">
        {translate('Check your connection and try again. You stay signed in.')}
      </p>
      <Button className="mt-3" leftIcon={<RetryIcon />} onClick={onRetry}>
        {translate('Try again')}
      </Button>
    </div>
  );
}

/** Keeps the app behind from being pressed instead. */
function AboveEverything({ children }: { children: ReactNode }) {
  return (
    <dialog
      ref={(dialog) => dialog?.showModal()}
      onCancel={(event) => event.preventDefault()}
      className="m-0 size-full max-h-none max-w-none bg-background text-foreground"
    >
      {children}
    </dialog>
  );
}

/** Keeps the view of the moment in which it is mounted: another one would begin anew. */
function CurrentView({ screen }: { screen: LazyScreen }) {
  const [View] = useState(() => screen.View);
  return <View />;
}

interface InnerViewProps {
  screen: LazyScreen;
  meanwhile: ReactNode;
}

/** Shows as soon as it is there. */
function InnerView({ screen, meanwhile }: InnerViewProps) {
  const [View, setView] = useState(() => screen.Loaded);
  const [error, setError] = useState<unknown>(null);
  const isAwaited = View === undefined;
  useEffect(() => {
    if (!isAwaited) return;
    let isHere = true;
    screen.come().then(
      (view) => isHere && setView(() => view),
      (failure) => isHere && setError(failure),
    );
    return () => {
      isHere = false;
    };
  }, [screen, isAwaited]);
  if (error !== null) throw error;
  return View ? <View /> : meanwhile;
}

interface ScreenOnDemandProps {
  screen: LazyScreen;
  /**
   * Shown until the code is there. For a screen that comes up inside another one: after the fallback of a `Suspense`,
   * React would hold it back for a third of a second. Without this it suspends, and a route keeps the page before it.
   */
  meanwhile?: ReactNode;
  /** It is a dialog, so that other screens lie under it. */
  isDialog?: boolean;
}

export function ScreenOnDemand({ screen, meanwhile, isDialog = false }: ScreenOnDemandProps) {
  const renderFailure = (reset: () => void) => {
    const notice = <LoadFailed onRetry={() => void screen.retry().then(reset)} />;
    return isDialog ? <AboveEverything>{notice}</AboveEverything> : notice;
  };
  return (
    <ErrorBoundary
      // Routes put one screen in the place of another, which must leave nothing of itself.
      key={screen.id}
      fallback={(error, reset) => (error instanceof ScreenLoadError ? renderFailure(reset) : null)}
    >
      {meanwhile === undefined ? (
        <CurrentView screen={screen} />
      ) : (
        <InnerView screen={screen} meanwhile={meanwhile} />
      )}
    </ErrorBoundary>
  );
}
